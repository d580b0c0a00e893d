/** Returns the names of the theme's custom properties that `accepts` selects, in the order of their declaration. */
export function findThemeProperties(accepts: (name: string, value: string) => boolean): readonly string[] {
  const page = getComputedStyle(document.documentElement);
  const names = [...document.styleSheets]
    .flatMap((sheet) => [...sheet.cssRules])
    .filter((rule) => rule instanceof CSSStyleRule)
    .flatMap(({ style }) => [...style])
    .filter((name) => name.startsWith('--'));
  return [...new Set(names)].filter((name) => accepts(name, page.getPropertyValue(name).trim()));
}
