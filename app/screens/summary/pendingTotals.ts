import type { model, state } from 'vkcore';
import { isValues } from '../../templates/record.ts';

type Attributes = model.ResourceTypeDefinition['attributes'];

const findAmounts = (attributes: Attributes) =>
  [...attributes.values()].filter(({ properties }) => properties.AttributeType === 'Currency').map(({ name }) => name);

/**
 * Whether a record's amounts may be outdated because the user has changed its items, such as the products of a deal.
 * Only the server calculates these amounts: colleagues may have changed other items.
 */
export function hasPendingTotals(row: model.Row, writes: state.State['ptq']['transactions']): boolean {
  const { attributes, children } = row.getDefinition().typeDefinition;
  const amounts = findAmounts(attributes);
  const key = String(row.getPrimaryKeyValue());
  const ownWrites = (writes?.data ?? []).filter(
    ({ objectType, primaryKey }) => objectType === row._getResourceName() && primaryKey === key,
  );
  const namesIn = ({ modifiedPayload }: (typeof ownWrites)[number]) =>
    isValues(modifiedPayload) ? Object.keys(modifiedPayload) : [];
  // The user has typed them, or the app has calculated them.
  const areNew = amounts.some((name) => row.get(name) !== row.getSnapshot(0)?.[name]);
  const hasAmounts = (name: string) => findAmounts(children.get(name)?.attributes ?? new Map()).length > 0;
  return amounts.length > 0 && !areNew && ownWrites.flatMap(namesIn).some(hasAmounts);
}
