/** Elements in which the user types text. Keys such as the arrows belong to them. */
export const TEXT_FIELD_SELECTOR = 'input, textarea, [contenteditable]';

/**
 * Whether the device has a physical keyboard, as devices with a mouse do. On others, an on-screen keyboard would cover
 * half of the page.
 */
export const hasPhysicalKeyboard = (): boolean => matchMedia('(hover: hover) and (pointer: fine)').matches;
