import { topic } from './translate.ts';

/** Reasons why the camera, the photos or the microphone returned nothing, and what the user can do. */
export const say = topic({
  capture: {
    NOT_SCANNED: 'Nothing was scanned',
    NOT_ADDED: 'Nothing was added',
    NOT_ALLOWED: 'Permission needed',
    NO_CODE: 'Couldn’t read the code. Hold your phone still and fill the screen with the code.',
    NO_TEXT: 'Couldn’t read any text. Try a sharper, brighter photo.',
    NOT_SUPPORTED: 'Your phone or browser doesn’t support this feature.',
    CAMERA_BUSY: 'Another app is using the camera. Close that app and try again.',
    TRY_AGAIN: 'Couldn’t get the file from your device. Try again.',
    ALLOW_CAMERA: 'Allow camera access in your device’s settings.',
    ALLOW_MICROPHONE: 'Allow microphone access in your device’s settings.',
    ALLOW_PHOTOS: 'Allow photo access in your device’s settings.',
    ALLOW_STORAGE: 'Allow storage access in your device’s settings.',
  },
});
