/**
 * Anything but `rtl` on the root element, even `auto`, means `ltr`.
 */
export function getReadingDirection(): 'ltr' | 'rtl' {
  return document.documentElement.dir === 'rtl' ? 'rtl' : 'ltr';
}
