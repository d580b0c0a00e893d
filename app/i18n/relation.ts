import { topic } from './translate.ts';

/** How a record gets another one that belongs to it. */
export const say = topic({
  relation: { CREATE: 'Create a new one', PICK: 'Choose from a list' },
});
