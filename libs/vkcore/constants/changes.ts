/**
 * Keys and kinds of a record's change tree. Queued writes are stored in this form, so these texts must never change.
 */
export const changes = {
  CHANGES_CHANGE: 'change',
  CHANGES_VALUE: 'value',
  CHANGES_TYPE: 'type',
  CHANGES_CHILDREN: 'children',
  CHANGES_PRIMARY_KEY: 'primaryKey',
  CHANGES_CHANGES: 'changes',
  CHANGES_CREATED: 'created',
  CHANGES_UPDATED: 'updated',
  CHANGES_DELETED: 'deleted',
  CHANGES_CHILD: 'child',
} as const;
