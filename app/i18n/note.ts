/*
 * Texts for writing and editing a note, combined with those of a record's summary and of saving.
 */
import { say as recordSummaryTexts } from './recordSummary.ts';
import { say as savingTexts } from './saving.ts';
import { extendTopics } from './translate.ts';

/**
 * The record summary's texts have a `labels` group too, with other keys such as `viewAll`, so a
 * key added to `labels` here shares its group with those.
 */
export const say = extendTopics([recordSummaryTexts, savingTexts], {
  labels: {
    editNote: 'Edit note',
    newNote: 'New note',
  },
  note: {
    CHANGED: 'Changed {0}',
    EMPTY_NOTE: 'This note is empty. Write something before you save it.',
    FROM_PHOTO: 'Scan text',
    GENERAL: 'General',
    LOADING: 'Loading',
    NOTE_CREATED_SUCCESS: 'Note created',
    NOTE_UPDATED_SUCCESS: 'Note saved',
    PLACEHOLDER: 'Write a note…',
    PRIVATE: 'Private',
    REFERENCE: 'Reference',
    SHARED: 'Shared',
    SPECIAL: 'Special',
    TEXT: 'Note text',
    TYPE: 'Type',
    WRITTEN: 'Written {0}',
  },
});
