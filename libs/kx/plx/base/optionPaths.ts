import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';

/** Returns the value at a path in nested options, such as "tooltip/renderer". */
export function readPath(options: Readonly<PlainRecord>, path: string): unknown {
  return path
    .split('/')
    .reduce((current: unknown, name) => (isPlainRecord(current) ? current[name] : undefined), options);
}

/** Creates missing groups along the path. */
export function writePath(options: PlainRecord, path: string, value: unknown): void {
  const names = path.split('/');
  const last = names.pop() ?? path;
  let group = options;
  for (const name of names) {
    const existing = group[name];
    const next = isPlainRecord(existing) ? existing : {};
    group[name] = next;
    group = next;
  }
  group[last] = value;
}
