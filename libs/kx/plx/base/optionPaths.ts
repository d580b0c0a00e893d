import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';

/** Returns the value at a path in nested options, such as "tooltip/renderer". */
export function readPath(options: Readonly<PlainRecord>, path: string): unknown {
  return path.split('/').reduce((at: unknown, name) => (isPlainRecord(at) ? at[name] : undefined), options);
}

/** Creates missing groups along the path. */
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
