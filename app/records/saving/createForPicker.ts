import type { model } from 'vkcore';
import { HandOver } from '../../navigation/handOver.ts';
import type { FilterItems } from '../../shell/navigationParameters.ts';
import { Constants } from '../../vocabulary/index.ts';

// Values that a picker and its form for a new record pass to each other, stored under the picker's state ID.

const createHandOver = <Value>(part = '') =>
  new HandOver<Value>((pickerStateId) => `${pickerStateId}-${Constants.PICKER_CREATE_FLOW}${part}`);

/** Type of the record that is being created for the picker. */
export const creatingForPicker = createHandOver<string>();
/** Rows that were already picked when the user opened the form. */
export const pickedBefore = createHandOver<readonly model.Row[]>('-selectedRows');
/** Keys of the rows in `pickedBefore`. The form doesn't offer them as duplicates. */
export const pickedKeysBefore = createHandOver<readonly unknown[]>('-selectedItems');
/** Keys of the records that are already linked to the record for which the user is picking. */
export const existingEntries = createHandOver<FilterItems>('-associatedFilterItems');
/** Record that the user has chosen from the possible duplicates of the new one. */
export const pickedDuplicate = createHandOver<model.Row>('-duplicatedPickedRow');

/** Last saved record of a form. Every form stores it, since it doesn't know whether a picker needs it. */
export const createdForPicker = new HandOver<model.Row>(Constants.PICKER_CREATED_ITEM);
