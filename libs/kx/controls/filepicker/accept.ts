/** What is known of a file before it is read. Fingers and mice that drag one tell less. */
export interface FileDescription {
  readonly name?: string;
  readonly type?: string;
}

/** MIME types, "image/*", "video/*" and "audio/*" among them, and extensions such as ".pdf". */
export type AcceptList = readonly string[] | null | undefined;

/** Whether an entry stands for a file, or for all. */
function matches(entry: string, { name, type }: FileDescription): boolean {
  if (!entry) return true;
  if (entry.startsWith('.')) return !name || name.toLowerCase().endsWith(entry.toLowerCase());
  if (!type) return false;
  return /^(image|video|audio)\/\*$/.test(entry) ? type.startsWith(entry.slice(0, -1)) : type === entry;
}

export function isAccepted(accept: AcceptList, file: FileDescription): boolean {
  return !accept?.length || accept.some((entry) => matches(entry.trim(), file));
}

/** What a user is told of the type of a file; undefined where nothing tells it. */
export function typeOf({ name = '', type }: FileDescription): string | undefined {
  return type || /\.[^.]*$/.exec(name)?.[0];
}

/** The types of the files that are not accepted, each once. Files of one type may still differ in their extension. */
export function findRejectedTypes(accept: AcceptList, files: Iterable<FileDescription>): (string | undefined)[] {
  const rejected = [...files].filter((file) => !isAccepted(accept, file));
  return [...new Set(rejected.map(typeOf))];
}
