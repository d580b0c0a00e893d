// What the camera, the calendar and the network of the phone are called, and how they fail.

/** This and the next: choices of where a picture comes from. */
export const CAMERA = 'camera';
export const GALLERY = 'gallery';
/** The same as the camera plug-in says it. */
export const CAMERA_SOURCE_CAMERA = 'CAMERA';
export const CAMERA_SOURCE_PHOTOS = 'PHOTOS';
/** This and the next three: messages by which the camera plug-in fails. */
export const DEVICE_CAMERA_PERMISSION_DENIED = 'User denied access to camera';
export const DEVICE_PHOTO_PERMISSION_DENIED = 'User denied access to photos';
export const DEVICE_CAMERA_CANCEL_MESSAGE = 'User cancelled photos app';
export const DEVICE_IMAGE_CANCEL_MESSAGE = 'No image picked';
/** The calendar on the phone that appointments are written to. */
export const DEVICE_CALENDAR_NAME = 'DO Zarodeze';
export const NETWORK_NONE = 'NONE';
/** Accessible roles of what a card shows. */
export const IMG_ROLE = 'img';
export const TEXT_ROLE = 'text';
