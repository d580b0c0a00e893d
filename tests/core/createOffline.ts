import { offline, services } from 'vkcore';

/** Creates a record on the device, with a pending write for the server, and returns its key. */
export async function createOffline(resource: string, values: Readonly<Record<string, unknown>>): Promise<string> {
  const row = await new services.DataManager().createRow(resource, 'edit');
  Object.assign(row.getCurrentValues(), values);
  const { id, typeDefinition } = row.getDefinition();
  const write = { objectType: resource, typeName: id, modifiedPayload: row.getChanges() };
  await (await offline.PersistenceManager.getInstance()).createObjectLocally(
    Object.assign(new offline.PendingTransactionQDescrip(), write),
    Object.assign(new offline.ObjectDescrip(), { objectType: resource, payload: {} }),
    typeDefinition.primaryKey,
    row,
  );
  return String(row.getPrimaryKeyValue());
}
