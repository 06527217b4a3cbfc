// An empty library that needs the real one: see Library.java.
typedef int lumosa_bridge;
