import { topic } from './translate.ts';

/** Texts about changes that are saved in the background or discarded. */
export const say = topic({
  unsaved: {
    TITLE: 'Discard changes?',
    MESSAGE: 'Your changes haven’t been saved yet.',
    /** {0}: title of the form and name of its record, such as "New contact: Ann Byrne". */
    MESSAGE_OF: '“{0}” hasn’t been saved yet.',
    DISCARD: 'Discard',
    KEEP: 'Keep editing',
    REOPEN: 'Edit',
    /** {0}: name of the record that wasn't saved. {1}: sentences that tell why. */
    OF_RECORD: '{0}: {1}',
  },
  /** Shown if another user has changed the record since it was opened. */
  conflict: {
    SAVE_TITLE: 'Save anyway?',
    DELETE_TITLE: 'Delete anyway?',
    SAVE: 'Save anyway',
    LEAVE: 'Don’t save',
    DELETE: 'Delete anyway',
    KEEP: 'Don’t delete',
    /** The placeholder lists the labels of the changed fields. */
    CHANGED_FIELDS: 'Another user has changed {0}.',
    CHANGED_RECORD: 'Another user has changed this record.',
    /** {0}: records that refer to a deleted or closed one, such as "the appointment “Plant tour”". */
    LINKED_RECORDS: 'Another user has added or changed something related: {0}.',
    /** {0}: the record to which a new one refers, such as the deal of an appointment. */
    CLOSED_RECORDS: 'Another user has closed {0}.',
    /** For the middle of a sentence. Placeholders: type and name of a record. */
    TYPE_AND_NAME: 'the {0} “{1}”',
    /** {0}: labels of lists, such as "Products". */
    DELETED_ITEMS: 'Another user has deleted something you changed in {0}.',
    /** Shown if the company's rules keep the other user's value. {0}: label of a field. {1}: what this user entered. */
    KEPT_VALUE: 'Another user has changed {0}. Your value wasn’t saved: {1}',
    KEPT_VALUES: 'Another user has changed this record. Some of your changes weren’t saved.',
    KEPT_RECORD: 'Another user has changed this record, so it wasn’t deleted.',
    /** Shown for a change that the server didn't answer. */
    SENT_BEFORE: 'The server may already have this change. Check your CRM in a browser before you try again.',
    /** {0}: labels of fields, separated by commas. */
    WITHDRAWN_FIELDS: 'Your company no longer allows changes to {0}.',
  },
  errorMessages: {
    NO_CREATE_ACCESS: 'You don’t have permission to add “{0}” here.',
    CHILDCOMMIT_FAILED: 'Couldn’t save this. Try again.',
    RECORD_GONE: 'This record has been deleted, so your changes can’t be saved.',
    SAVE_FAILED: 'Couldn’t save your changes. Try again.',
    SAVE_NEEDS_CONNECTION: 'Couldn’t save your changes. Try again when you’re back online.',
    SAVE_WAITS: 'Your changes are saved on this phone and will sync automatically.',
    AFTER_SAVE_FAILED: 'Your changes are saved, but a later step failed: {0}',
    AFTER_SAVE_FAILED_SILENTLY:
      'Your changes are saved, but a later step failed. If this keeps happening, contact your administrator.',
  },
});
