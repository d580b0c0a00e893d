import { say as formsTexts } from './forms.ts';
import { say as photoTexts } from './photo.ts';
import { say as recordSummaryTexts } from './recordSummary.ts';
import { extendTopics } from './translate.ts';

/** Texts for adding files, recordings and links to a record, and for showing them on its page. */
export const say = extendTopics([formsTexts, photoTexts, recordSummaryTexts], {
  attachment: {
    ACCEPT_PERMISSIONS_AUDIO: 'Allow microphone access in your device’s settings.',
    ADD: 'Add a photo, file or link',
    ADD_FILE: 'Add a photo or file',
    APP_NOT_FOUND_ERROR_MESSAGE: 'No app on this device can open this file.',
    ATTACHMENT_ADD_URL: 'Add a link',
    ATTACHMENT_FROM_PHOTO_GALLERY: 'Choose a photo',
    ATTACHMENT_ON_MY_PHONE: 'Choose a file',
    ATTACHMENT_RECORD_AUDIO: 'Record audio',
    ATTACHMENT_SIZE_LIMIT_EXCEEDED: 'This file is too large. The limit is {0} MB.',
    ATTACHMENT_TAKE_PHOTO: 'Take a photo',
    ATTACHMENT_TAKE_VIDEO: 'Record a video',
    ATTACHMENT_TITLE: 'What do you want to add?',
    CREATED: 'Added',
    DESCRIPTION: 'Description',
    DOWNLOAD_FAILED: 'Couldn’t load the file',
    DOWNLOAD_FAILED_HINT: 'Try again in a moment.',
    DOWNLOAD_OFFLINE: 'This file isn’t on your phone yet',
    DOWNLOAD_OFFLINE_HINT: 'It will load when you’re back online.',
    ERROR_DIALOGUE: 'Couldn’t open the file',
    FILE_LOST: 'The file is missing. Add it again.',
    LINK: 'Link',
    LINK_NOT_OPENED: 'Couldn’t open the link.',
    LOADING: 'Loading',
    OPEN: 'Open',
    OPEN_LINK: 'Open link',
    OWNER: 'Owner',
    RECORD: 'Record',
    RECORDED: 'Recorded so far',
    SAVE: 'Save a copy',
    SAVE_FAILURE: 'Couldn’t save the copy. Make sure your device has enough space and try again.',
    SAVE_SUCCESS: 'Copy saved',
    SAVE_SUCCESS_MESSAGE: 'You’ll find it in your device’s Documents folder.',
    STOP: 'Stop',
    TITLE: 'Title',
    TRY_AGAIN: 'Try again',
    UPLOAD_FAILED: 'Couldn’t add the file. Make sure your device has enough space and try again.',
    UPLOADING: 'Uploading…',
  },
  labels: {
    attachment: 'Attachment',
    editAttachment: 'Edit attachment',
    newAttachment: 'New attachment',
  },
});
