// What iOS 16.4 or Android's web view 113 lack of this browser. Packages call such functions too, where neither types nor
// the linter look. Without these a test finds the call that would leave an older phone with an error.
const missing: Record<string, string[]> = {
  globalThis: [
    ...['AsyncDisposableStack', 'DisposableStack', 'Float16Array', 'SuppressedError', 'Temporal'],
    ...['CloseWatcher', 'ImageDecoder', 'QuotaExceededError', 'URLPattern'],
    ...['cancelIdleCallback', 'cookieStore', 'navigation', 'requestIdleCallback', 'scheduler'],
  ],
  AbortSignal: ['any'],
  Array: ['fromAsync'],
  'ArrayBuffer.prototype': ['detached', 'transfer', 'transferToFixedLength'],
  'Blob.prototype': ['bytes'],
  'CanvasRenderingContext2D.prototype': ['filter', 'letterSpacing', 'reset', 'wordSpacing'],
  'DataView.prototype': ['getFloat16', 'setFloat16'],
  'Document.prototype': ['caretPositionFromPoint'],
  'Element.prototype': ['getHTML', 'moveBefore', 'setHTML', 'setHTMLUnsafe'],
  Error: ['captureStackTrace', 'isError'],
  'HTMLElement.prototype': ['hidePopover', 'popover', 'showPopover', 'togglePopover'],
  Intl: ['DurationFormat'],
  'Iterator.prototype': [
    ...['drop', 'every', 'filter', 'find', 'flatMap', 'forEach', 'includes', 'join', 'map', 'reduce'],
    ...['some', 'take', 'toArray'],
  ],
  JSON: ['isRawJSON', 'rawJSON'],
  Map: ['groupBy'],
  'Map.prototype': ['getOrInsert', 'getOrInsertComputed'],
  Math: ['f16round', 'sumPrecise'],
  Object: ['groupBy'],
  'PointerEvent.prototype': ['getCoalescedEvents', 'getPredictedEvents'],
  Promise: ['try', 'withResolvers'],
  ReadableStream: ['from'],
  'ReadableStream.prototype': ['values'],
  RegExp: ['escape'],
  'Request.prototype': ['bytes'],
  'Response.prototype': ['bytes'],
  'Set.prototype': [
    ...['difference', 'intersection', 'isDisjointFrom', 'isSubsetOf', 'isSupersetOf', 'symmetricDifference'],
    'union',
  ],
  URL: ['canParse', 'parse'],
  'URLSearchParams.prototype': ['size'],
  Uint8Array: ['fromBase64', 'fromHex'],
  'Uint8Array.prototype': ['setFromBase64', 'setFromHex', 'toBase64', 'toHex'],
  'WeakMap.prototype': ['getOrInsert', 'getOrInsertComputed'],
};

function takeAway(names: typeof missing): void {
  // Workers have no elements.
  const find = (path: string) =>
    path
      .split('.')
      .reduce<object | undefined>((owner, name) => owner && Reflect.get(owner, name), globalThis);
  for (const [path, functions] of Object.entries(names))
    for (const name of functions) Reflect.deleteProperty(find(path) ?? {}, name);
  // Streams can't be read in a loop there.
  Reflect.deleteProperty(ReadableStream.prototype, Symbol.asyncIterator);
  Reflect.deleteProperty(globalThis, 'Iterator');
}

/** Goes before the first script of a page or of a worker. */
export const asOldestPhone = `(${takeAway})(${JSON.stringify(missing)});\n`;
