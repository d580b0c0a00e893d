import { observable } from 'kxs/kxobservable';
import type { FormField } from '../../../layout/layoutField.ts';
import type { FormFieldGroup } from '../shared/field/index.ts';
import type { FormEntry } from './formTypes.ts';

const isPhone = (displayType: string) => displayType === 'phone' || displayType === 'mobile';

/**
 * Only an address and the parts of a phone number are edited together. Fields of other groups are edited separately.
 */
const isEditedInGroup = ({ groupName, displayType }: FormField): boolean =>
  groupName === 'Address' || isPhone(displayType.peek());

function makeGroup(groupName: string, items: readonly FormField[], itemIndex: number): FormFieldGroup {
  const displayType = items[0]?.displayType.peek() ?? 'text';
  return {
    itemIndex,
    items,
    displayType: observable(displayType === 'text' ? groupName : displayType),
    valid: observable(true),
    touched: observable(false),
    invalidMessage: observable(''),
    groupName,
  };
}

const isSame = (group: FormFieldGroup, items: readonly FormField[]) =>
  group.items.length === items.length && items.every((field, index) => field === group.items[index]);

/** Puts the fields of a group together, in the place of the first one. An unchanged group stays the same object. */
export function groupFields(
  fields: readonly FormField[],
  previousEntries: readonly FormEntry[] = [],
): readonly FormEntry[] {
  const groups = new Map<string, FormField[]>();
  const entries: (FormField | FormField[])[] = [];
  for (const field of fields) {
    const { groupName } = field;
    const group = groupName && groups.get(groupName);
    if (group) {
      group.push(field);
    } else if (groupName && isEditedInGroup(field)) {
      const newGroup = [field];
      groups.set(groupName, newGroup);
      entries.push(newGroup);
    } else {
      entries.push(field);
    }
  }
  return entries.map((entry, index) => {
    if (!Array.isArray(entry)) return entry;
    const unchangedGroup = previousEntries.find(
      (other): other is FormFieldGroup => 'items' in other && isSame(other, entry),
    );
    return unchangedGroup ?? makeGroup(entry[0]?.groupName ?? '', entry, index);
  });
}
