import { type model, services } from 'vkcore';

/** Creates a record with exactly these values. The workbench uses this too, and can't load `vitest`. */
export async function sampleRecord(type: string, values: Readonly<Record<string, unknown>>): Promise<model.Row> {
  const row = await new services.DataManager().createRow(type, 'detail');
  row.setCurrentValues({ ...values });
  return row;
}
