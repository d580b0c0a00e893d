import { strToU8, zipSync } from 'fflate';

/** Texts by path as a ZIP archive. */
export function zipTexts(texts: ReadonlyMap<string, string>): Uint8Array<ArrayBuffer> {
  return zipSync(Object.fromEntries([...texts].map(([path, text]) => [path, strToU8(text)])), { level: 9 });
}
