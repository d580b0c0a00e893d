import type { model } from 'vkcore';
import { HandOver } from '../../navigation/handOver.ts';
import type { FilterItems } from '../../navigation/navigationParameters.ts';
import { Constants } from '../../vocabulary/index.ts';

// Data that a picker and its form for a new record leave for each other, under the picker's state ID.

const ofFlow = <Value>(part = '') =>
  new HandOver<Value>((pickerStateId) => `${pickerStateId}-${Constants.PICKER_CREATE_FLOW}${part}`);

/** Type of the record that is being created for the picker. */
export const creatingForPicker = ofFlow<string>();
export const pickedBefore = ofFlow<readonly model.Row[]>('-selectedRows');
/** Keys of the rows in `pickedBefore`. The form doesn't offer them as duplicates. */
export const pickedKeysBefore = ofFlow<readonly unknown[]>('-selectedItems');
/** Existing entries of the record for which the user is picking. */
export const heldBefore = ofFlow<FilterItems>('-associatedFilterItems');
/** Record that the user has chosen from the possible duplicates of the new one. */
export const pickedDuplicate = ofFlow<model.Row>('-duplicatedPickedRow');

/** Every form leaves its last saved record here. */
export const createdForPicker = new HandOver<model.Row>(Constants.PICKER_CREATED_ITEM);
