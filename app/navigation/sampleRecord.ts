import { SimulatedPhone } from 'platform/simulated';
import { type model, type Runtime, services, startCore } from 'vkcore';
import { DefaultAppDefinitionProvider } from '../common/defaultAppDefinitionProvider.ts';

/** For tests: a run that knows the packaged definition and reaches no server. */
export async function startOffline(phone = new SimulatedPhone()): Promise<Runtime> {
  phone.network.goOffline();
  const runtime = startCore(await phone.start());
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
  return runtime;
}

/** For tests: a record with these values and no others. */
export async function sampleRecord(type: string, values: Readonly<Record<string, unknown>>): Promise<model.Row> {
  const row = await new services.DataManager().createRow(type, 'detail');
  row.setCurrentValues({ ...values });
  return row;
}
