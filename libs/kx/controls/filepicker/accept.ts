/** Information about a file before it's read. While a file is being dragged, browsers provide less of it. */
export interface FileDescription {
  readonly name?: string;
  readonly type?: string;
}

/** MIME types, including "image/*", "video/*" and "audio/*", and extensions such as ".pdf". */
export type AcceptList = readonly string[] | null | undefined;

/** Whether an entry of the list accepts a file. An empty entry accepts all files. */
function matches(entry: string, { name, type }: FileDescription): boolean {
  if (!entry) return true;
  if (entry.startsWith('.')) return !name || name.toLowerCase().endsWith(entry.toLowerCase());
  if (!type) return false;
  return /^(image|video|audio)\/\*$/.test(entry) ? type.startsWith(entry.slice(0, -1)) : type === entry;
}

export function isAccepted(accept: AcceptList, file: FileDescription): boolean {
  return !accept?.length || accept.some((entry) => matches(entry.trim(), file));
}

/** Returns a file's MIME type, or its extension, to show to the user. Undefined if both are unknown. */
export function typeOf({ name = '', type }: FileDescription): string | undefined {
  return type || /\.[^.]*$/.exec(name)?.[0];
}

/** Returns the types of all files that aren't accepted, each type once. */
export function findRejectedTypes(accept: AcceptList, files: Iterable<FileDescription>): (string | undefined)[] {
  const rejected = [...files].filter((file) => !isAccepted(accept, file));
  return [...new Set(rejected.map(typeOf))];
}
