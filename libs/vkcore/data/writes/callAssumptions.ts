import { findAssumptions } from '../../model/assumptions.ts';
import type { KnownStates } from '../../model/knownStates.ts';
import type { Row } from '../../model/row.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { isMethodOffered } from '../replay/hooks.ts';
import { ConflictError } from '../updaters/conflictError.ts';
import { ConflictSet } from '../updaters/conflicts.ts';
import { addOutdated } from '../updaters/outdatedChanges.ts';
import { RemoteDataUpdaterFactory } from '../updaters/remoteDataUpdaterFactory.ts';
import { readDetails } from './createdByMethod.ts';

/**
 * Rejects if another user has changed what the user has considered before calling a method, such as the status of a
 * lead, and the company's conflict policy doesn't ignore this. `read` returns the record as the server has it now.
 */
export async function expectAssumptions(
  row: Row,
  known: KnownStates,
  method: string,
  // If the record can't be read, the call reports why.
  read = () => readDetails(row).catch(() => undefined),
): Promise<void> {
  const { typeDefinition: type } = row.getDefinition();
  const updater = await RemoteDataUpdaterFactory.getInstance(row, {}, new RemoteDataProvider());
  const server = updater.isConditional() ? await read() : undefined;
  if (!server) return;
  const versions = { known, server: server.currentValues };
  const conflicts = new ConflictSet('2', '3', {});
  const isOutdated = addOutdated(findAssumptions.current(type, method), versions, conflicts, type);
  // The company decides when its pages offer a method, so any change may be the reason why they no longer do.
  if (!isOutdated && !(await isMethodOffered.current(server, method))) {
    const editable = [...type.attributes.values()].filter((attribute) => attribute.getUpdatable());
    addOutdated(editable, versions, conflicts, type);
  }
  if (conflicts.keys().length > 0) throw new ConflictError(conflicts, type, server);
}
