import type { model } from 'vkcore';
import { handleAttachmentException, takePhotoFromGallery } from '../../device/deviceUtils.ts';
import { openActionSheet } from '../../dialogs/dialogUtils.ts';
import type { HeaderAction } from '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import {
  createdForPicker,
  creatingForPicker,
  existingEntries,
  pickedBefore,
  pickedDuplicate,
  pickedKeysBefore,
} from '../../records/saving/createForPicker.ts';
import type { ContextParams, FilterItems } from '../../shell/navigationParameters.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';

/** State of the picker when the user leaves it to create a record. */
export interface CreatingPicker {
  readonly stateId: string;
  readonly objectName: string;
  readonly picked: readonly model.Row[];
  readonly assignedItems: FilterItems | undefined;
}

function openForm({ stateId, objectName, picked, assignedItems }: CreatingPicker, contextParams: ContextParams): void {
  creatingForPicker.put(objectName, stateId);
  pickedBefore.put(picked, stateId);
  pickedKeysBefore.put(
    picked.map((row) => row.getPrimaryKeyValue()),
    stateId,
  );
  existingEntries.put(assignedItems ?? {}, stateId);
  createdForPicker.take();
  handleNavigation(Constants.NAVIGATION_ACTION_CREATE, objectName, undefined, undefined, { contextParams });
}

/** Lets the user pick a photo of a business card, and opens the form, which reads the card. */
async function scanCard(picker: CreatingPicker): Promise<void> {
  logGesture(Constants.BUSINESS_SCAN_SELECT_METHOD, picker.objectName);
  const url = await takePhotoFromGallery({ quality: 50, shouldScanText: true });
  openForm(picker, { businessCard: true, url, photoTaken: false, pickerStateId: picker.stateId });
}

/** Lets the user create a record. If `actions` contains several ways to do this, the user chooses one first. */
export function createFromPicker(picker: CreatingPicker, actions: readonly HeaderAction[]): void {
  const { objectName, stateId } = picker;
  const open = () => openForm(picker, { pickerStateId: stateId });
  if (actions.length === 0) {
    open();
    return;
  }
  openActionSheet({
    items: actions,
    callback(action) {
      if (!action) {
        logGesture(Constants.PICKER_CONTACT_CREATE_CANCEL_SELECTION, objectName);
      } else if (action.value === Constants.ACTION_ADD_FROM_ADDRESS_BOOK) {
        logGesture(Constants.ADD_FROM_ADDRESS_BOOK, objectName);
        openForm(picker, { importContact: true, pickerStateId: stateId });
      } else if (action.value === Constants.ACTION_ADD_FROM_BUSINESS_CARD) {
        logGesture(Constants.ADD_FROM_BUSINESS_CARD, objectName);
        void scanCard(picker).catch(handleAttachmentException);
      } else {
        open();
      }
    },
  });
}

/**
 * Returns the records that were picked before the form opened, and the record that the user has created or found there.
 * Undefined if no form was opened.
 */
export function receiveFromForm(stateId: string) {
  const objectName = creatingForPicker.take(stateId);
  const previouslyPicked = pickedBefore.take(stateId) ?? [];
  pickedKeysBefore.take(stateId);
  const [created, duplicate] = [createdForPicker.take(), pickedDuplicate.take(stateId)];
  if (objectName === undefined) return undefined;
  // While the form was open, the user may have created a record of another type.
  return { previouslyPicked, newlyPicked: created?._getResourceName() === objectName ? created : duplicate };
}
