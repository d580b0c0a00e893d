import { doCapture, handleAttachmentException, takePhotoFromGallery } from '../device/deviceUtils.ts';
import { openActionSheet } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/list.ts';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';

/**
 * Starts a new record from a business card, as soon as the user has a photo of the card. Calls `photographed` just
 * before the form opens.
 */
export function askForCard(objectName: string, photographed?: () => void): void {
  openActionSheet({
    title: say('list.ADD_CARD_TITLE'),
    items: [
      { value: 'camera', icon: 'camera', label: say('list.TAKE_PHOTO') },
      { value: 'photos', icon: 'library_image', label: say('list.CHOOSE_PHOTO') },
    ],
    callback(way) {
      if (way) {
        logGesture(Constants.BUSINESS_SCAN_SELECT_METHOD, objectName, { ACTION: way.value });
        void scanCard(objectName, way.value === 'camera', photographed);
      } else {
        logGesture(Constants.BUSINESS_SCAN_CANCEL, objectName);
      }
    },
  });
}

/** Passes the photo, with all of the camera's data about it, to the form. The form reads the card. */
async function scanCard(objectName: string, photoTaken: boolean, photographed?: () => void): Promise<void> {
  const options = { quality: 50, shouldScanText: true } as const;
  try {
    const url = await (photoTaken ? doCapture(options) : takePhotoFromGallery(options));
    photographed?.();
    const contextParams = { businessCard: true, url, photoTaken };
    handleNavigation(Constants.NAVIGATION_ACTION_CREATE, objectName, undefined, Constants.BUSINESS_SCAN_CREATE, {
      contextParams,
    });
  } catch (error) {
    logGesture(Constants.BUSINESS_SCAN_FAIL, objectName);
    handleAttachmentException(error);
  }
}
