import { Hook } from '../../runtime/hook.ts';

/** Marks a record as a favorite on the server, or removes the mark. */
type MarkFavorite = (mark: Readonly<Record<string, unknown>>, signal?: AbortSignal) => Promise<unknown>;

/** If undefined, the marks stay in the queue. */
export const markFavorite = new Hook<MarkFavorite | undefined>(undefined);
