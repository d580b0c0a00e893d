import { type model, services } from 'vkcore';

/** A record with these values and no others, also for the workbench, which can't load `vitest`. */
export async function sampleRecord(type: string, values: Readonly<Record<string, unknown>>): Promise<model.Row> {
  const row = await new services.DataManager().createRow(type, 'detail');
  row.setCurrentValues({ ...values });
  return row;
}
