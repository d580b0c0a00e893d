import { topic } from './translate.ts';

/** The first placeholder is the heading of the objectives. */
export const say = topic({
  accessibility: {
    CUSTOM_INPUT: '{0}: in your own words',
    DELETE_CUSTOM: '{0}: delete {1}',
    DELETE_CUSTOM_INPUT: '{0}: discard this text',
  },
  labels: { ADD_CUSTOM_OBJECT_LABEL: 'Add your own', CUSTOM_HINT: 'Your objective' },
});
