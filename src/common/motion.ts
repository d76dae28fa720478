/** `matches` while the user has asked the device for less motion: screens and dialogs then change at once. */
export const stillness = {
  // Asked at use: the workspace's unit tests load this without a browser.
  get matches() {
    return matchMedia('(prefers-reduced-motion: reduce)').matches;
  },
};
