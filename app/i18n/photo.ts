import { topic } from './translate.ts';

/** Texts for adding a picture to a record. */
export const say = topic({
  attachment: {
    ACCEPT_PERMISSIONS: 'Allow the app to use your camera and photos in the settings of your phone.',
    ATTACHMENT_FROM_GALLERY: 'Choose a photo',
    ATTACHMENT_TAKE_PHOTO_FROM_CAMERA: 'Take a photo',
    DEVICE_SUPPORTED: 'Pictures can only be added with the app on your phone.',
    EXCEPTION: 'The device could not hand over the file.',
    NO_IMAGE_SELECTED: 'No picture was chosen.',
  },
  contact: { ADD_IMAGE: 'Add picture' },
});
