import { doCapture, handleAttachmentException, takePhotoFromGallery } from '../device/deviceUtils.ts';
import { openActionSheet } from '../dialogs/dialogUtils.ts';
import { say } from '../i18n/list.ts';
import { handleNavigation } from '../navigation/actionHandler.ts';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';

/**
 * Asks for a photo of a business card, and then opens the form for a new record with it. Calls `onPhotoTaken` just
 * before the form opens.
 */
export function askForCard(objectName: string, onPhotoTaken?: () => void): void {
  openActionSheet({
    title: say('list.ADD_CARD_TITLE'),
    items: [
      { value: 'camera', icon: 'camera', label: say('list.TAKE_PHOTO') },
      { value: 'photos', icon: 'library_image', label: say('list.CHOOSE_PHOTO') },
    ],
    callback(source) {
      if (source) {
        logGesture(Constants.BUSINESS_SCAN_SELECT_METHOD, objectName, { ACTION: source.value });
        void scanCard(objectName, source.value === 'camera', onPhotoTaken);
      } else {
        logGesture(Constants.BUSINESS_SCAN_CANCEL, objectName);
      }
    },
  });
}

/** The form gets the whole `Photo`, and reads the card. */
async function scanCard(objectName: string, photoTaken: boolean, onPhotoTaken?: () => void): Promise<void> {
  const options = { quality: 50, shouldScanText: true } as const;
  try {
    const photo = await (photoTaken ? doCapture(options) : takePhotoFromGallery(options));
    onPhotoTaken?.();
    const contextParams = { businessCard: true, url: photo, photoTaken };
    handleNavigation(Constants.NAVIGATION_ACTION_CREATE, objectName, undefined, Constants.BUSINESS_SCAN_CREATE, {
      contextParams,
    });
  } catch (error) {
    logGesture(Constants.BUSINESS_SCAN_FAIL, objectName);
    handleAttachmentException(error);
  }
}
