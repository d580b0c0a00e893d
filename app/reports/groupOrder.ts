import { actions, log, state } from 'vkcore';
import type { Values } from '../templates/record.ts';
import { getTypeDefinition } from '../userAccess/entityDetails.ts';
import { columnOf, parameterOf, parseChartConfig, resourceOf } from './chartConfig.ts';

/** Returns the attribute whose values divide the records of a saved search into the report's groups. */
function findGrouping({ ChartConfigData }: Values) {
  const config = parseChartConfig(ChartConfigData);
  const objectName = resourceOf(config);
  const parameter = config && (parameterOf(config, 'group') ?? parameterOf(config, 'series'));
  const name = parameter && columnOf(parameter);
  return objectName && name ? { objectName, name } : undefined;
}

const findOrder = (report: Values, { lov }: state.State) => {
  const { objectName = '', name = '' } = findGrouping(report) ?? {};
  return lov[objectName]?.[name]?.data;
};

/** Calls the listener when the list of values that `sortGroups` needs has arrived. Returns a function that ends this. */
export const followGroupOrder = (report: Values, listener: () => void): (() => void) =>
  state.follow((current) => findOrder(report, current), listener);

/** Requests the list of values that `sortGroups` needs. Resolves when the device has answered, and never rejects. */
export async function loadGroupOrder(report: Values): Promise<void> {
  const { objectName, name = '' } = findGrouping(report) ?? {};
  if (!objectName) return;
  try {
    const { attributes } = await getTypeDefinition(objectName);
    if (attributes.get(name)?.lov) await state.store.dispatch(actions.fetchLov({ objectName }, name));
  } catch (error) {
    log.VKCoreLogger.getLogger().warn("Failed to load the order of a report's groups: ", error);
  }
}

/**
 * Sorts the groups like their list of values, such as the stages of a sale. The search service sends the largest group
 * first, so groups would change their places with the records.
 */
export function sortGroups(items: readonly Values[], report: Values): readonly Values[] {
  const list = findOrder(report, state.store.getState());
  if (!list) return items;
  const places = new Map(list.map(({ LookupCode }, place) => [String(LookupCode), place]));
  const placeOf = ({ id }: Values) => places.get(String(id)) ?? list.length;
  return items.toSorted((one, other) => placeOf(one) - placeOf(other));
}
