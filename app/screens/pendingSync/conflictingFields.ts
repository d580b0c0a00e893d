import { state } from 'vkcore';
import { isEmpty, isValues, type Values } from '../../templates/record.ts';
import { readWholeDays } from '../../templates/values/activityDates.ts';
import { getFormattedItemValue } from '../../templates/values/formatValue.ts';
import { ListsOfValues } from '../../templates/values/listsOfValues.ts';
import { newValues, type QueuedWrite } from './changeDetails.ts';

/** A field that the user and another user have changed at the same time. */
export interface ConflictingField {
  readonly label: string;
  readonly ownValue: string;
  readonly otherValue: string;
}

/** Returns the values between which the user has to choose. Leaves out keys and codes whose texts are unknown. */
export function findConflictingFields(write: QueuedWrite): readonly ConflictingField[] {
  const { objectType, row, modifiedPayload, conflictPayload } = write;
  const otherValues = isValues(conflictPayload) && isValues(conflictPayload.values) ? conflictPayload.values : {};
  const ownValues = newValues(modifiedPayload);
  const type = row?.getDefinition().typeDefinition;
  const lists = new ListsOfValues(state.store.getState().lov[objectType]);
  return Object.keys(otherValues).flatMap((name) => {
    const attribute = type?.attributes.get(name);
    if (!attribute?.label || !(name in ownValues)) return [];
    const owner = { values: row?.currentValues ?? {} };
    const isUnknownCode = attribute.lov !== undefined && !lists.find({ name }, owner);
    if (isUnknownCode || /Id$/.test(name)) return [];
    const toText = (values: Values) => {
      if (isEmpty(values[name])) return '';
      // All-day appointments are on the same day in every time zone.
      const days = readWholeDays(objectType, { ...row?.currentValues, ...values });
      const isDay = days.AllDayFlag === true && attribute.type === 'datetime';
      const value = isDay ? days[name] : lists.read({ name }, values[name], owner);
      return String(getFormattedItemValue(isDay ? 'date' : attribute.type, value));
    };
    return { label: attribute.label, ownValue: toText(ownValues), otherValue: toText(otherValues) };
  });
}
