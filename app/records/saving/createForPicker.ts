import type { model } from 'vkcore';
import { HandOver } from '../../navigation/handOver.ts';
import type { FilterItems } from '../../navigation/navigationParameters.ts';
import { Constants } from '../../vocabulary/index.ts';

// What a picker and the form that it opens for a new record leave for each other, under the picker's state id.

const ofFlow = <Value>(part = '') =>
  new HandOver<Value>((pickerStateId) => `${pickerStateId}-${Constants.PICKER_CREATE_FLOW}${part}`);

/** The type of the record that is being created for the picker. */
export const creatingForPicker = ofFlow<string>();
export const pickedBefore = ofFlow<readonly model.Row[]>('-selectedRows');
/** The keys of those rows, which the form does not offer as duplicates. */
export const pickedKeysBefore = ofFlow<readonly unknown[]>('-selectedItems');
/** What the record has already that gets the pick. */
export const heldBefore = ofFlow<FilterItems>('-associatedFilterItems');
/** The user has found the record among the possible duplicates of the new one. */
export const pickedDuplicate = ofFlow<model.Row>('-duplicatedPickedRow');

/** Every form leaves the record that it has saved last. */
export const createdForPicker = new HandOver<model.Row>(Constants.PICKER_CREATED_ITEM);
