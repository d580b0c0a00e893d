import { Runtime } from '../runtime/runtime.ts';

/** Loads a service that few sessions need when it is first asked, unless the app has restarted meanwhile. */
async function load<Service>(loading: Promise<Service>): Promise<Service> {
  const { ended } = Runtime.current;
  const service = await loading;
  ended.throwIfAborted();
  return service;
}

/** Reports, feeds, news, duplicates and recommendations. */
export const getInsights = () => load(import('../insights/insights.ts'));
