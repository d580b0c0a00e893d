/** How a record gets another one that belongs to it. */
export const relation = {
  relation: { CREATE: 'Create a new one', PICK: 'Choose from a list' },
};
