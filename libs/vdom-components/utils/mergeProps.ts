type Merged<Records> = Records extends readonly [infer First, ...infer Rest] ? First & Merged<Rest> : unknown;

const isRecord = (value: unknown): value is object | null => typeof value === 'object';

function mergeStyles(old: unknown, added: unknown): object {
  if (!isRecord(added)) {
    throw new Error("Unable to merge prop 'style'. Only support 'style' objects not 'style' strings");
  }
  return { ...(isRecord(old) ? old : undefined), ...added };
}

function mergeValues(key: string, old: unknown, added: unknown): unknown {
  if (key === 'class') return old ? `${old} ${added ?? ''}`.trim() : added;
  if (key === 'style') return mergeStyles(old, added);
  if (typeof added === 'function') {
    if (typeof old !== 'function') return added;
    return (...values: readonly unknown[]) => {
      old(...values);
      added(...values);
    };
  }
  if (added === undefined || (added === old && !isRecord(added))) return old;
  if (old !== undefined) {
    throw new Error(`Unable to merge prop '${key}'. Only support 'className', 'style', and event handlers`);
  }
  return added;
}

/**
 * Merges the props that several hooks return for the same element. Classes and styles are combined, and handlers of the
 * same event run in the order of the records. Other props may be repeated only with the same value.
 */
export function mergeProps<Records extends readonly object[]>(...records: Records): Merged<Records>;
export function mergeProps(...records: readonly object[]): unknown {
  if (records.length === 1) return records[0];
  const merged: Record<string, unknown> = {};
  const entries: readonly (readonly [string, unknown])[] = records.flatMap((record) => Object.entries(record));
  for (const [key, value] of entries) {
    const result = mergeValues(key, merged[key], value);
    if (result !== undefined) merged[key] = result;
  }
  return merged;
}
