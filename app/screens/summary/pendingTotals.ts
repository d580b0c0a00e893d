import type { model, state } from 'vkcore';
import { isValues } from '../../templates/record.ts';

type Attributes = model.ResourceTypeDefinition['attributes'];

const findAmounts = (attributes: Attributes) =>
  [...attributes.values()].filter(({ properties }) => properties.AttributeType === 'Currency').map(({ name }) => name);

/**
 * Whether a record's amounts may be outdated because the user has changed its items, such as the products of a deal. Only
 * the server calculates these amounts: colleagues may have changed other items.
 */
export function hasPendingTotals(row: model.Row, writes: state.State['ptq']['transactions']): boolean {
  const { attributes, children } = row.getDefinition().typeDefinition;
  const amounts = findAmounts(attributes);
  const key = String(row.getPrimaryKeyValue());
  const changes = (writes?.data ?? [])
    .filter(({ objectType, primaryKey }) => objectType === row._getResourceName() && primaryKey === key)
    .flatMap(({ modifiedPayload }) => (isValues(modifiedPayload) ? Object.keys(modifiedPayload) : []));
  const hasAmounts = (name: string) => findAmounts(children.get(name)?.attributes ?? new Map()).length > 0;
  return amounts.length > 0 && !changes.some((name) => amounts.includes(name)) && changes.some(hasAmounts);
}
