const phone =
  'Mozilla/5.0 (Linux; Android 15; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Mobile Safari/537.36';

/** Elements take their phone layout by the browser's name, never by the width of the page. */
export function actAsPhone(isWanted: boolean): void {
  if (isWanted) Object.defineProperty(navigator, 'userAgent', { configurable: true, value: phone });
  else Reflect.deleteProperty(navigator, 'userAgent');
}
