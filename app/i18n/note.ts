import { topic } from './translate.ts';

export const say = topic({
  labels: {
    editNote: 'Edit note',
    newNote: 'New note',
  },
  note: {
    CHANGED: 'Changed {0}',
    EMPTY_NOTE: 'Write something first. An empty note can’t be saved.',
    FROM_PHOTO: 'Text from a photo',
    GENERAL: 'General',
    LOADING: 'Loading',
    NOTE_CREATED_SUCCESS: 'Note created',
    NOTE_UPDATED_SUCCESS: 'Note saved',
    PLACEHOLDER: 'What should you and your colleagues remember?',
    PRIVATE: 'Private',
    REFERENCE: 'Reference',
    SPECIAL: 'Special',
    TEXT: 'Text of the note',
    TYPE: 'Type',
    WRITTEN: 'Written {0}',
  },
});
