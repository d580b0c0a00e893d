import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';

/** What stands in a tree of options at a path like "tooltip/renderer". */
export function readPath(options: Readonly<PlainRecord>, path: string): unknown {
  return path.split('/').reduce((at: unknown, name) => (isPlainRecord(at) ? at[name] : undefined), options);
}

/** Makes the groups that are missing on the way. */
export function writePath(options: PlainRecord, path: string, value: unknown): void {
  const names = path.split('/');
  const last = names.pop() ?? path;
  let group = options;
  for (const name of names) {
    const known = group[name];
    const next = isPlainRecord(known) ? known : {};
    group[name] = next;
    group = next;
  }
  group[last] = value;
}
