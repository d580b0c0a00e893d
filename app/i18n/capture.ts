import { topic } from './translate.ts';

/** Reasons why the camera, the photos or the microphone returned nothing, and what the user can do. */
export const say = topic({
  capture: {
    NOT_SCANNED: 'Nothing was scanned',
    NOT_ADDED: 'Nothing was added',
    NOT_ALLOWED: 'Permission needed',
    NO_CODE: 'No code could be read. Hold the phone still and let the code fill the picture.',
    NO_TEXT: 'No text could be read. Try a sharper, brighter picture.',
    NOT_SUPPORTED: 'This device cannot do that.',
    CAMERA_BUSY: 'Another app is using the camera. Close it and try again.',
    TRY_AGAIN: 'The device could not hand over the file. Try again.',
    ALLOW_CAMERA: 'Allow the app to use the camera in the settings of your phone.',
    ALLOW_MICROPHONE: 'Allow the app to use the microphone in the settings of your phone.',
    ALLOW_PHOTOS: 'Allow the app to open your photos in the settings of your phone.',
    ALLOW_STORAGE: 'Allow the app to store files in the settings of your phone.',
  },
});
