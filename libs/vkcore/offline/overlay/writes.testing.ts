/*
 * Builds the descriptors that a PersistenceManager expects and passes them on, so that tests can
 * fill the offline queue without a user interface. Creating and editing go through a Row, whose
 * changes become the payload of the queue entry. Removing passes only a descriptor with the key,
 * and `add` puts a ready-made entry straight into the queue.
 */
import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { getPrimaryKeyFromLocalPrimaryKey, isLocalPrimaryKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import type { PersistenceManager } from '../persistenceManager.ts';

/** Queues writes, like a user who is offline. */
export class SampleWriter {
  constructor(
    private readonly manager: PersistenceManager,
    private readonly shape: ShapedTypeDefinition,
  ) {}

  /** Returns the record's local key. */
  async create(values: RecordValues): Promise<string> {
    const row = new Row(this.shape, {}, true);
    Object.assign(row.currentValues, values);
    const descriptor = Object.assign(this.#descriptor(''), { payload: {} });
    return this.manager.createObjectLocally(this.#entry(row), descriptor, this.shape.primaryKey, row);
  }

  /** Changes a record that was read as `values`. */
  async edit(values: RecordValues, changes: RecordValues): Promise<void> {
    // The row gets a copy, so assigning the changes below cannot alter the caller's `values`,
    // which may be used again for a later edit.
    const row = new Row(this.shape, { ...values });
    Object.assign(row.currentValues, changes);
    await this.manager.updateObjectLocally(this.#entry(row), this.#descriptor(row.getPrimaryKeyValue()), row);
  }

  async remove(key: unknown): Promise<void> {
    await this.manager.deleteObjectLocally(this.#descriptor(key), false, this.shape.id, null);
  }

  /** Queues a call or a favorite mark, which contain no changes. */
  async add(type: string, key: unknown, payload: RecordValues): Promise<void> {
    const { resourceName: objectType } = this.shape.typeDefinition;
    const entry = { type, objectType, primaryKey: String(key), modifiedPayload: payload };
    // No `typeName` or `objId` is set here, so the entry keeps whatever the new descriptor starts
    // with.
    await this.manager.addToPendingTransactionQExclusiveLy(Object.assign(new PendingTransactionQDescrip(), entry));
  }

  #descriptor(key: unknown): ObjectDescrip {
    const { resourceName: objectType } = this.shape.typeDefinition;
    // Keys are stored as text: the number 7 becomes '7'.
    return Object.assign(new ObjectDescrip(), { objectType, primaryKey: String(key) });
  }

  #entry(row: Row): PendingTransactionQDescrip {
    const key = row.getPrimaryKeyValue();
    // Only a local key contains an object id, which is taken out of it as a number. Records with
    // any other key get 0.
    return Object.assign(new PendingTransactionQDescrip(), {
      objectType: this.shape.typeDefinition.resourceName,
      typeName: this.shape.id,
      modifiedPayload: row.getChanges(),
      objId: isLocalPrimaryKey(key) ? Number(getPrimaryKeyFromLocalPrimaryKey(key)) : 0,
    });
  }
}
