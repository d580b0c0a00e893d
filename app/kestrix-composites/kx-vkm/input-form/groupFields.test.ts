/*
 * Checks which fields `groupFields` combines, where it puts the group, and that a second call with
 * the same fields reuses the earlier groups.
 */
import { observable } from 'kxs/kxobservable';
import { expect, it } from 'vitest';
import type { FormField } from '../../../layout/layoutField.ts';
import { makeField } from '../shared/field/formField.testing.ts';
import type { FormEntry } from './formTypes.ts';
import { groupFields } from './groupFields.ts';

const field = (name: string, displayType = 'text', groupName?: string): FormField =>
  makeField(name, '', { displayType: observable(displayType), ...(groupName && { groupName }) });

/**
 * A group reads as its index, display type and field names, so "1 phone: B D" also shows that D
 * moved up to B. A group of text fields takes its group name as display type, hence "0 Address:
 * City Zip".
 */
const describeEntry = (entry: FormEntry): string =>
  'items' in entry
    ? `${entry.itemIndex} ${entry.displayType.peek()}: ${entry.items.map(({ name }) => name).join(' ')}`
    : entry.name;

it.each([
  [
    [field('A'), field('B', 'phone', 'g'), field('C'), field('D', 'phone', 'g')],
    ['A', '1 phone: B D', 'C'],
  ],
  [[field('City', 'text', 'Address'), field('Zip', 'text', 'Address')], ['0 Address: City Zip']],
  // No input edits these together.
  [
    [field('First', 'text', 'Name'), field('A'), field('Last', 'text', 'Name')],
    ['First', 'A', 'Last'],
  ],
])('puts the fields of a group together if one input edits them all', (fields, expected) => {
  const entries = groupFields(fields);
  expect(entries.map(describeEntry)).toEqual(expected);
  expect(groupFields([...fields], entries)).toEqual(entries);
  // `toEqual` would accept an equal copy. Only `toBe` proves that the group is the same object,
  // although the list of fields is a new one.
  for (const [index, entry] of groupFields([...fields], entries).entries()) expect(entry).toBe(entries[index]);
});
