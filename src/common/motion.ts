/** `matches` while the user has asked the device for less motion: screens and dialogs then change at once. */
export const stillness = matchMedia('(prefers-reduced-motion: reduce)');
