import { TimedDescrip } from './timedDescrip.ts';

/** Pending writes that are sent together. */
export class TransactionGroupDescrip extends TimedDescrip {
  groupId = 0;
  groupStatus = '';

  getGroupId(): number {
    return this.groupId;
  }

  setGroupId(groupId: number): void {
    this.groupId = groupId;
  }

  getGroupStatus(): string {
    return this.groupStatus;
  }

  setGroupStatus(groupStatus: string): void {
    this.groupStatus = groupStatus;
  }
}
