/** A dialog gives the focus to what is marked so, else to its first button: a stray Enter would undo the operator's work. */
export const beginHere = (element: HTMLElement | null): void => element?.setAttribute('autofocus', '');
