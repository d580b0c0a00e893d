// Names and error messages of the phone's camera, calendar and network.

/** This and the next: sources of a picture. */
export const CAMERA = 'camera';
export const GALLERY = 'gallery';
/** This and the next: the same sources, as the camera plugin names them. */
export const CAMERA_SOURCE_CAMERA = 'CAMERA';
export const CAMERA_SOURCE_PHOTOS = 'PHOTOS';
/** This and the next three: error messages of the camera plugin. */
export const DEVICE_CAMERA_PERMISSION_DENIED = 'User denied access to camera';
export const DEVICE_PHOTO_PERMISSION_DENIED = 'User denied access to photos';
export const DEVICE_CAMERA_CANCEL_MESSAGE = 'User cancelled photos app';
export const DEVICE_IMAGE_CANCEL_MESSAGE = 'No image picked';
/** Calendar on the phone to which appointments are copied. */
export const DEVICE_CALENDAR_NAME = 'DO Zarodeze';
export const NETWORK_NONE = 'NONE';
/** Accessibility roles of elements on a card. */
export const IMG_ROLE = 'img';
export const TEXT_ROLE = 'text';
