import type { Row } from '../../model/row.ts';
import { Hook } from '../../runtime/hook.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { acceptConflict } from '../updaters/acceptConflict.ts';
import { ConflictError, type DeletionConflictError } from '../updaters/conflictError.ts';

export interface WriteConflict {
  /** What somebody else has changed. */
  readonly reason: string;
  readonly isDeletion: boolean;
}

/** Asks the user whether their write shall stand all the same. Without an answer it fails. */
export const askToOverwrite = new Hook<(conflict: WriteConflict) => Promise<boolean>>(async () => false);

/** Whether the user wants their write to stand. Fails when the app has ended meanwhile. */
export async function confirmOverwrite(error: ConflictError | DeletionConflictError): Promise<boolean> {
  const { ended } = Runtime.current;
  const isDeletion = !(error instanceof ConflictError);
  const answer = await askToOverwrite.current({ reason: error.message, isDeletion });
  ended.throwIfAborted();
  return answer;
}

/**
 * Sends a write that the queue does not have, where the user could decide about a conflict later. They are asked at once, as
 * each further try would meet the same conflict.
 */
export async function sendOrAskToOverwrite<Answer>(row: Row, send: () => Promise<Answer>): Promise<Answer> {
  try {
    return await send();
  } catch (error) {
    if (!(error instanceof ConflictError) || !(await confirmOverwrite(error))) throw error;
    const serverValues = error.getConflicts().getServerValues() ?? {};
    const { typeDefinition } = row.getDefinition();
    row.base = [...row.base, acceptConflict(serverValues, typeDefinition)];
    return sendOrAskToOverwrite(row, send);
  }
}
