/**
 * Splits class text into unique names; blank text shares one set.
 */
const noClasses: ReadonlySet<string> = new Set();

export function getClassSet(text: string | null | undefined): ReadonlySet<string> {
  const names = text?.split(/\s+/).filter(Boolean);
  return names?.length ? new Set(names) : noClasses;
}
