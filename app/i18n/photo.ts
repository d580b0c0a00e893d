import { say as commonTexts } from './common.ts';
import { extendTopics } from './translate.ts';

/** Texts for adding a photo to a record. */
export const say = extendTopics([commonTexts], {
  attachment: {
    ACCEPT_PERMISSIONS: 'Allow camera and photo access in your device’s settings.',
    ATTACHMENT_FROM_GALLERY: 'Choose a photo',
    ATTACHMENT_TAKE_PHOTO_FROM_CAMERA: 'Take a photo',
    DEVICE_SUPPORTED: 'You can add photos in the installed app, but not in a browser.',
    EXCEPTION: 'Couldn’t get the file from your device.',
    NO_IMAGE_SELECTED: 'No photo was chosen.',
  },
  contact: { ADD_IMAGE: 'Add photo' },
});
