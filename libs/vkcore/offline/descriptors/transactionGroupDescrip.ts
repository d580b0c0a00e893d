/** Pending writes that are sent together. */
export class TransactionGroupDescrip {
  groupId = 0;
  timestamp = 0;
  groupStatus = '';

  getGroupId(): number {
    return this.groupId;
  }

  setGroupId(groupId: number): void {
    this.groupId = groupId;
  }

  getTimestamp(): number {
    return this.timestamp;
  }

  setTimestamp(timestamp: number): void {
    this.timestamp = timestamp;
  }

  getGroupStatus(): string {
    return this.groupStatus;
  }

  setGroupStatus(groupStatus: string): void {
    this.groupStatus = groupStatus;
  }
}
