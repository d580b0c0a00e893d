import { toInstant } from './dates.ts';

/** A record's or a child item's values by attribute name, with its child collections among them. */
export type RecordValues = Record<string, unknown>;

export interface ChildCollection {
  items: RecordValues[];
  count?: number;
  hasMore?: boolean;
  limit?: number;
  offset?: number;
  /** Only some values of one item, as a search finds them beside their record. */
  isExcerpt?: boolean;
}

export function isChildCollection(value: unknown): value is ChildCollection {
  return typeof value === 'object' && value !== null && Array.isArray((value as Partial<ChildCollection>).items);
}

/** Without what servers change in the values that they get. */
function toCore(value: unknown): string {
  const text = String(value ?? '');
  const number = toInstant(text) || Number(text || Number.NaN);
  // Longer keys would be rounded, and two neighbours become one.
  if (Math.abs(number) <= Number.MAX_SAFE_INTEGER) return String(number);
  return text
    .normalize()
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]/gu, '');
}

/** Whether a server may have made the one value of the other: it writes case, blanks, signs, numbers and times its own way. */
export const isFormOf = (kept: unknown, sent: unknown): boolean => toCore(kept) === toCore(sent);

/** Parameter values of a query, by the parameter's id. */
export type QueryValues = Readonly<Record<string, unknown>>;
