import type { RequestHandler } from '../../../connection/requestHandler.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';
import type { Row } from '../../../model/row.ts';
import type { ChangeTree } from '../../../util/changes.ts';
import type { RecordValues } from '../../../util/values.ts';
import { ConflictDataType } from '../../updaters/conflicts.ts';
import type { RemoteDataUpdater } from '../../updaters/remoteDataUpdater.ts';
import type { BatchPart } from './batch.ts';
import type { BatchedWrite } from './batchedWrites.ts';
import { dropDeletedItemChanges } from './goneItems.ts';
import { isRecordDeleted } from './presence.ts';
import { applyServerValues } from './serverState.ts';
import { createUpdateParts } from './updateParts.ts';
import { type RecordReader, readChanged } from './writtenRecord.ts';

/** Updates an existing record as part of a batch. */
export class BatchedUpdate implements BatchedWrite {
  #changes: ChangeTree | undefined;
  #parts: readonly BatchPart[] = [];
  #lostChanges: RecordValues = {};

  constructor(
    private readonly row: Row,
    private readonly updater: RemoteDataUpdater,
    private readonly reader: RecordReader,
    private readonly handler: RequestHandler,
  ) {}

  async createParts(): Promise<readonly BatchPart[]> {
    this.#changes ??= await this.updater.resolveChanges();
    this.#parts = await createUpdateParts(this.row, this.#changes);
    return this.#parts;
  }

  async isGone(): Promise<boolean> {
    return (await isRecordDeleted(this.row, this.handler)) === true;
  }

  async dropDeletedItems(): Promise<boolean> {
    const remaining = await dropDeletedItemChanges(this.row, this.#changes ?? {}, this.handler);
    if (!remaining) return false;
    this.#changes = remaining.changes;
    this.#lostChanges = { ...this.#lostChanges, ...remaining.lost };
    return true;
  }

  async finish(isReturned: boolean): Promise<Row> {
    const { row, updater } = this;
    row.wasReadAfterWrite = true;
    row.isUnread = false;
    const unchanged = this.#parts.length === 0 ? updater.getRemoteRow() : undefined;
    if (unchanged) applyServerValues(row, unchanged.currentValues);
    else if (!isReturned)
      applyServerValues(row, await readChanged(row, this.#changes ?? {}, this.reader, this.handler));
    else if (Object.keys(updater.getChangeObject()).length > 0) await this.#readAgain();
    const conflicts = { ...updater.getConflicts()?.getServerValues(), ...this.#lostChanges };
    row.setConflictValues(Object.keys(conflicts).length > 0 ? conflicts : null);
    return row;
  }

  /**
   * Reads the record again, because the answer to a batch doesn't contain changed records. Never rejects: the record is
   * already saved.
   */
  async #readAgain(): Promise<void> {
    try {
      applyServerValues(this.row, (await this.reader.refetchObject(this.row)).currentValues);
    } catch (error) {
      VKCoreLogger.getLogger().warn('Failed to read a saved record again: ', error);
      this.row.isUnread = true;
      // If the server kept its own values instead of the user's, don't show the user's as saved.
      for (const [name, { type, value }] of this.updater.getConflicts()?.getNewData() ?? []) {
        if (type === ConflictDataType.ATTRIBUTE) this.row.put(name, value);
      }
    }
  }
}
