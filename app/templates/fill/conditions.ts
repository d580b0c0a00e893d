import type { model } from 'vkcore';
import { isDrilldownDisabled } from '../../layout/expressions.ts';
import { isTrueFor } from '../../layout/layoutSource.ts';
import type { FieldSetTemplate } from '../../layout/layoutTemplate.ts';
import { findItemUsingKey, type ItemKey } from '../findItems.ts';
import { itemsOf } from '../record.ts';

/** Whether a section is shown for a record. */
export function isFieldSetToBeRendered(section: FieldSetTemplate, row: model.Row): boolean {
  const rendered = 'rendered' in section ? section.rendered : undefined;
  return typeof rendered === 'string' ? isTrueFor(row)(rendered) : rendered !== false;
}

/** Whether a tap on an item of a child collection opens nothing. */
export const isDrilldownDisabledForChildRecord = (
  rule: unknown,
  row: model.Row,
  childName: string,
  key: ItemKey,
): boolean => isDrilldownDisabled(rule, row, findItemUsingKey(itemsOf(row.currentValues, childName), key));
