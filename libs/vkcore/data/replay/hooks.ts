import type { Row } from '../../model/row.ts';
import { Hook } from '../../runtime/hook.ts';
import type { RecordValues } from '../../util/values.ts';

/** Marks a record as a favorite on the server, or removes the mark. */
type MarkFavorite = (mark: Readonly<Record<string, unknown>>, signal?: AbortSignal) => Promise<unknown>;

/** If undefined, the marks stay in the queue. */
export const markFavorite = new Hook<MarkFavorite | undefined>(undefined);

/**
 * Whether users can still call a method of the server for a record. If they can't, a call whose answer was lost needs
 * no repetition: the server has already done the work.
 */
export const isMethodOffered = new Hook<(row: Row, method: string) => Promise<boolean>>(async () => true);

/**
 * Whether the record already is as a method of the server would leave it. Another user may have called it, too.
 * Undefined if the record doesn't tell.
 */
export const isMethodDone = new Hook<(method: string, record: RecordValues) => boolean | undefined>(() => undefined);

/**
 * Whether a method of the server copies the values of its record, as the conversion of a lead does. Its call waits
 * until the server has all the user's changes to the record.
 */
export const copiesRecord = new Hook<(method: string) => boolean>(() => false);
