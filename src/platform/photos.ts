import { pickFile } from './filePicker.ts';

/** Lets the user choose one photo from the phone's library; answers nothing when they close it. */
export const pickPhoto = () => pickFile('image/*');

/** The photo as a data URI, scaled down to fit a square of `size` pixels. */
export async function shrinkPhoto(photo: Blob, size: number, quality: number): Promise<string> {
  const picture = await createImageBitmap(photo);
  const scale = Math.min(1, size / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.width * scale);
  canvas.height = Math.round(picture.height * scale);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('no canvas');
  // A JPEG can't be transparent: clear pixels would turn black.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  return canvas.toDataURL('image/jpeg', quality);
}
