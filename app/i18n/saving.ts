import { topic } from './translate.ts';

/** Texts about changes that are saved in the background or discarded. */
export const say = topic({
  unsaved: {
    TITLE: 'Discard changes?',
    MESSAGE: 'What you have entered here is not saved yet.',
    DISCARD: 'Discard',
    KEEP: 'Keep editing',
    REOPEN: 'Edit',
  },
  /** Shown if another user has changed the record since it was opened. */
  conflict: {
    SAVE_TITLE: 'Save all the same?',
    DELETE_TITLE: 'Delete all the same?',
    SAVE: 'Save mine',
    LEAVE: "Don't save",
    DELETE: 'Delete it',
    KEEP: "Don't delete",
    /** The placeholder lists the labels of the changed fields. */
    CHANGED_FIELDS: 'Somebody else has changed {0} since',
    CHANGED_RECORD: 'Somebody else has changed this record since',
    /** Shown for a change that the server didn't answer. */
    SENT_BEFORE: 'Your server may have this already. Look for it there before you try again',
    /** {0}: labels of fields, separated by commas. */
    WITHDRAWN_FIELDS: 'Your company no longer lets you change {0}',
  },
  errorMessages: {
    NO_CREATE_ACCESS: 'You are not allowed to create this here: {0}',
    SAVE_FAILED: 'The change was not saved. Try again.',
    SAVE_NEEDS_CONNECTION: 'The change was not saved. Try again when you are back online.',
    SAVE_WAITS: 'The server has not answered yet. Your change is safe on this phone, and is sent while you go on.',
    AFTER_SAVE_FAILED: 'Your change is saved, but a step after it failed: {0}',
    AFTER_SAVE_FAILED_SILENTLY: 'Your change is saved, but a step after it failed.',
  },
});
