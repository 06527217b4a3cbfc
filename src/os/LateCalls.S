/* Functions of third-party libraries that are loaded when they are first called: a program that never shows a TIFF file
   need not wait for libtiff at every start. cmake/LateLibraries.cmake lists those libraries and writes a file that includes
   this one and then has a line for each of their functions:

     late_function TIFFOpen libtiff.so.6

   Calls end there instead of in the library, and go on to where the function's entry points: to load_and_call at first,
   from then on to the function itself. */

        .section .note.GNU-stack,"",@progbits

/* %r11 is the entry. Keeps all registers that may hold arguments, and can be unwound when there is no such function. */
        .text
load_and_call:
        .cfi_startproc
        push    %rbp
        .cfi_def_cfa_offset 16
        .cfi_offset %rbp, -16
        mov     %rsp, %rbp
        .cfi_def_cfa_register %rbp
        sub     $192, %rsp
        mov     %rdi, 0(%rsp)
        mov     %rsi, 8(%rsp)
        mov     %rdx, 16(%rsp)
        mov     %rcx, 24(%rsp)
        mov     %r8, 32(%rsp)
        mov     %r9, 40(%rsp)
        mov     %rax, 48(%rsp)
        .irp    n, 0, 1, 2, 3, 4, 5, 6, 7
        movaps  %xmm\n, 64+16*\n(%rsp)
        .endr
        mov     %r11, %rdi
        call    LoadLateFunction
        mov     %rax, %r11
        .irp    n, 0, 1, 2, 3, 4, 5, 6, 7
        movaps  64+16*\n(%rsp), %xmm\n
        .endr
        mov     0(%rsp), %rdi
        mov     8(%rsp), %rsi
        mov     16(%rsp), %rdx
        mov     24(%rsp), %rcx
        mov     32(%rsp), %r8
        mov     40(%rsp), %r9
        mov     48(%rsp), %rax
        leave
        .cfi_def_cfa %rsp, 8
        jmp     *%r11
        .cfi_endproc

/* Sections of their own, so that the linker drops those that nobody calls. */
        .macro  late_function name, library
        .section .text.late.\name, "ax", @progbits
        .globl  \name
        .hidden \name
        .type   \name, @function
\name:  lea     .Lentry.\name(%rip), %r11
        jmp     *(%r11)
        .size   \name, . - \name

        .section .data.late.\name, "aw", @progbits
        .balign 8
.Lentry.\name:
        .quad   load_and_call, .Lname.\name, .Llibrary.\name

        .section .rodata.str1.1, "aMS", @progbits, 1
.Lname.\name:
        .string "\name"
.Llibrary.\name:
        .string "\library"
        .endm
