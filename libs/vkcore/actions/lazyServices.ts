import { Runtime } from '../runtime/runtime.ts';

/** Loads a service that few sessions need. Rejects if the runtime has ended in the meantime. */
async function load<Service>(loading: Promise<Service>): Promise<Service> {
  const { ended } = Runtime.current;
  const service = await loading;
  ended.throwIfAborted();
  return service;
}

/** Loads the service for reports, feeds, news, duplicates and recommendations. */
export const getInsights = () => load(import('../insights/insights.ts'));
