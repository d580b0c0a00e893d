import { type model, services } from 'vkcore';

/** Creates a record with exactly these values. Must not import `vitest`, because the workbench uses this too. */
export async function sampleRecord(type: string, values: Readonly<Record<string, unknown>>): Promise<model.Row> {
  const row = await new services.DataManager().createRow(type, 'detail');
  row.setCurrentValues({ ...values });
  return row;
}
