import { withAccessors } from './accessors.ts';

class GroupFields {
  groupId = 0;
  timestamp = 0;
  groupStatus = '';
}

/** Pending writes that are sent together. */
export class TransactionGroupDescrip extends withAccessors(GroupFields) {}
