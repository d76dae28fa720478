export async function reloadPage(): Promise<void> {
  // Without a connection a reload would show the browser's own error instead of the app. This request fails first.
  await fetch(location.href, { method: 'HEAD', cache: 'no-store' });
  location.reload();
}
