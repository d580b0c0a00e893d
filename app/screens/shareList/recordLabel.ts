import type { model } from 'vkcore';
import { itemsOf } from '../../templates/record.ts';
import { getFormattedItemValue } from '../../templates/values/formatValue.ts';

const maxLabelLength = 15;

function readValue(row: model.Row, path: string): unknown {
  const [child = '', name] = path.split('.');
  if (name) return itemsOf(row.currentValues, child)[0]?.[name];
  const type = row.getDefinition().typeDefinition.getAttribute(path)?.type ?? 'text';
  return getFormattedItemValue(type, row.get(path));
}

/** Returns a short name for a record that is listed with others in one line. */
export function getShortLabel(row: model.Row): string {
  const { displayAttributes } = row.getDefinition().typeDefinition;
  const lastOf = (level: string) => displayAttributes.findLast(({ importance }) => importance === level);
  const attribute = lastOf('primary') ?? lastOf('secondary');
  const label = String((attribute && readValue(row, attribute.id)) ?? '');
  // Commas separate the names, so a shortened name must not end with one.
  return [...label]
    .slice(0, maxLabelLength)
    .join('')
    .replace(/[\s,;]+$/, '');
}
