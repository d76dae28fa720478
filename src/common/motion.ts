/** `matches` while the user has asked the device for less motion: screens and dialogs then change at once. */
export const stillness = {
  // Read at each use, because the unit tests of the workspace load this file without a browser.
  get matches() {
    return matchMedia('(prefers-reduced-motion: reduce)').matches;
  },
};
