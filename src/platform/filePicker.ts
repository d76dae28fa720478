/** Lets the user choose one file from the device; answers nothing when they close the picker. */
export async function pickFile(accept = ''): Promise<File | undefined> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept;
  input.hidden = true;
  // iPhones forget a field that stands nowhere, with all who wait for it, while the user is still choosing.
  document.body.append(input);
  try {
    return await new Promise(resolve => {
      input.addEventListener('change', () => resolve(input.files?.[0]));
      input.addEventListener('cancel', () => resolve(undefined));
      input.click();
    });
  } finally {
    input.remove();
  }
}
