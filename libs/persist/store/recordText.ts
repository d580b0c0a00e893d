/*
 * Turns records into JSON text and back without losing blobs and buffers, which JSON can't hold.
 * Writing collects each binary part with its path and adds the list to the text as `bytes`.
 * Reading parses the text and puts the rebuilt parts back at those paths.
 */
import { fromByteText, isBytes, toByteText } from './byteData.ts';
import { isObject, setValue } from './paths.ts';
import type { StoredRecord } from './persistenceStore.ts';

interface WrittenBytes {
  readonly path: readonly string[];
  /** Type of a blob. Null for a buffer. */
  readonly type: string | null;
  readonly data: string;
}

/**
 * For `{ photo: { data: blob } }`, the result is one pair with the path `['photo', 'data']`. If
 * the value itself is binary, the path is empty.
 */
function findBytes(value: unknown, path: readonly string[]): (readonly [readonly string[], Blob | ArrayBuffer])[] {
  if (isBytes(value)) return [[path, value]];
  return isObject(value) ? Object.entries(value).flatMap(([name, inner]) => findBytes(inner, [...path, name])) : [];
}

/** Converts a record to JSON. Binary data is stored next to the value, in Base64. */
export async function writeRecord(record: StoredRecord): Promise<string> {
  const bytes = await Promise.all(
    findBytes(record.value, []).map(async ([path, content]): Promise<WrittenBytes> => {
      const isBlob = content instanceof Blob;
      const data = btoa(toByteText(isBlob ? await content.arrayBuffer() : content));
      return { path, type: isBlob ? content.type : null, data };
    }),
  );
  // A blob or buffer in `value` turns into `{}` here, which reading later replaces.
  return JSON.stringify({ ...record, ...(bytes.length > 0 && { bytes }) });
}

/** Throws if the text isn't a record. */
export function readRecord(text: string): StoredRecord {
  const { key, metadata, value, bytes = [] } = JSON.parse(text);
  const record = { key, metadata: isObject(metadata) ? metadata : undefined, value };
  for (const { path, type, data } of bytes as readonly WrittenBytes[]) {
    const content = fromByteText(atob(data));
    setValue(['value', ...path], record, type === null ? content.buffer : new Blob([content], { type }));
  }
  return record;
}
