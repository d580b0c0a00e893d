import type { Row } from '../../model/row.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { acceptConflict } from '../updaters/acceptConflict.ts';
import { ConflictError, type DeletionConflictError } from '../updaters/conflictError.ts';

interface WriteConflict {
  /** Tells the user what somebody else has changed. */
  readonly reason: string;
  readonly isDeletion: boolean;
}

/** Asks the user whether to overwrite another user's changes. Without an app that asks, the write fails. */
export const askToOverwrite = new Hook<(conflict: WriteConflict) => Promise<boolean>>(async () => false);

/** Returns whether the user wants to overwrite the changes. Rejects if the app has ended in the meantime. */
export async function confirmOverwrite(error: ConflictError | DeletionConflictError): Promise<boolean> {
  const { ended } = Runtime.current;
  const isDeletion = !(error instanceof ConflictError);
  const answer = await askToOverwrite.current({ reason: error.message, isDeletion });
  ended.throwIfAborted();
  return answer;
}

/**
 * Sends a write that isn't queued. If there is a conflict, asks the user immediately, because each retry would run into
 * the same conflict.
 */
export async function sendOrAskToOverwrite<Answer>(row: Row, send: () => Promise<Answer>): Promise<Answer> {
  try {
    return await send();
  } catch (error) {
    if (!(error instanceof ConflictError) || !(await confirmOverwrite(error))) throw error;
    const serverValues = error.getConflicts().getServerValues() ?? {};
    const { typeDefinition } = row.getDefinition();
    row.base = [acceptConflict(serverValues, typeDefinition), ...row.base];
    return sendOrAskToOverwrite(row, send);
  }
}
