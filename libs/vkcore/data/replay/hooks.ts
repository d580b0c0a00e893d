import { Hook } from '../../runtime/hook.ts';

/** Marks a record as a favourite on the server, or takes the mark away. */
export type MarkFavorite = (mark: Readonly<Record<string, unknown>>, signal?: AbortSignal) => Promise<unknown>;

/** Without it, marks wait on the device. */
export const markFavorite = new Hook<MarkFavorite | undefined>(undefined);
