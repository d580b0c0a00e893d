import { StoredAnswer } from './storedAnswer.ts';

/** Records that are related to a record through a third one. */
export class ManyToManyRelDescrip extends StoredAnswer {
  dataAsString(): string {
    return this.data ? String(this.data) : '';
  }

  dataFromString(_text: string): void {
    this.data = null;
  }
}
