/** The address of a picture under public/images, wherever the page itself stands. */
export function picture(path: string): string {
  return `${import.meta.env.BASE_URL}images/${path}`;
}
