import { say as errorInfoTexts } from './errorInfo.ts';
import { extendTopics } from './translate.ts';

/** Confirmations and results of actions on records. */
export const say = extendTopics([errorInfoTexts], {
  actions: {
    deleting: 'Deleting…',
    callReportSubmitted: 'Call report submitted',
    alreadyPending: 'This action is already pending.',
    /** Shown if the record was deleted or changed on the server while its menu was open. */
    recordLeft: 'This is no longer in the list, so nothing was changed.',
    submitDetails: 'Submitted by {0} on {1}.',
  },
  labels: {
    CONFIRM_CALL: 'Call',
    CONFIRM_TEXT: 'Text message',
    CONFIRM_CANCEL: 'Cancel',
    createTask: 'Create a task',
  },
  errorMessages: {
    SHARE_LINK_ERROR: 'Couldn’t share the link. Try again.',
    SHARE_UNSENT: 'This record is only on your phone so far. You can share it after it syncs.',
    NO_APP_FOR_ACTION: 'No app on this device can do this.',
  },
  shareList: {
    INTRO_STRING: 'Take a look at this record: {0}',
    NO_SHARING: 'Your device does not support sharing',
    NO_SHARING_TITLE: 'Sorry',
    SHARE_VIA: 'Share via',
    MOBILE_STRING: 'In the app: {0}',
    WEB_STRING: 'In the browser: {0}',
  },
  recommendations: { OVERLAY_CARD_TITLE: 'Main contact for this {0}' },
});
