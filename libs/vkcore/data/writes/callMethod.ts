import type { Action } from '../../model/action.ts';
import type { Row } from '../../model/row.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { isMethodDone } from '../replay/hooks.ts';
import { readDetails } from './createdByMethod.ts';
import { isUnanswered, wasNotProcessed } from './serverWrites.ts';

/**
 * Calls a method of the server. If the server refuses, checks whether it has already done the work: browsers repeat
 * requests by themselves when a connection closes without an answer.
 */
export async function callMethod(row: Row, action: Action, parameters: unknown, signal?: AbortSignal): Promise<void> {
  try {
    await new RemoteDataProvider(signal).invokeCustomMethod(row, action, parameters);
  } catch (error) {
    if (isUnanswered(error) || wasNotProcessed(error)) throw error;
    const server = await readDetails(row).catch(() => undefined);
    if (!server || !isMethodDone.current(action.getName(), server.currentValues)) throw error;
  }
}
