/*
 * Offers buttons that run the app's scanner, camera and gallery functions. A failure takes two
 * ways: first to the app's own handler, as in the real screens' code path, and then on to the log
 * below the buttons.
 */
import {
  doCapture,
  handleAttachmentException,
  handleScanException,
  scan,
  takePhotoFromGallery,
  takeVideo,
} from '../../device/deviceUtils.ts';
import { VKErrors } from '../../vocabulary/index.ts';
import { actionsWithLog } from '../actions.ts';
import { addDialogs } from '../addDialogs.ts';
import type { Piece } from '../piece.ts';

/**
 * Throws the error again after handling it. Otherwise the promise would resolve with undefined,
 * and the log would show "Done" for a failure.
 */
const handleAndRethrow = (handle: (error: unknown) => void) => (error: unknown) => {
  handle(error);
  throw error;
};

export const piece: Piece = {
  title: 'Camera and scanner',
  render(host) {
    host.append(
      actionsWithLog({
        'Scan a code': () => scan().catch(handleAndRethrow(handleScanException)),
        'Take a photo': () => doCapture({ quality: 50 }).catch(handleAndRethrow(handleAttachmentException)),
        'Pick a photo': () => takePhotoFromGallery({ quality: 50 }).catch(handleAndRethrow(handleAttachmentException)),
        'Take a video': () => takeVideo().catch(handleAndRethrow(handleAttachmentException)),
        'Without permission': () => handleAttachmentException(VKErrors.CAMERA_NO_PERMISSION),
      }),
    );
    // Hands on the function that removes the dialogs, as the piece has nothing else to clean up.
    return addDialogs(host);
  },
};
