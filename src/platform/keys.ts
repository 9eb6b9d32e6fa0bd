/** Where one types: the keys move within the text. */
export const EDITABLE = 'input, textarea, [contenteditable]';

/** Whoever has a mouse has keys at hand, too; elsewhere a keyboard covers half of the page. */
export const hasKeys = (): boolean => matchMedia('(hover: hover) and (pointer: fine)').matches;
