/*
 * Supplies the view's texts and turns a call of `showStored` into an event on the element, without
 * loading records or changing `shown` itself.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { say } from '../../../i18n/list.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import type { StoredRecordsProperties } from './index.ts';

export class StoredRecordsViewModel {
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<StoredRecordsProperties>) {}

  readonly showStored = (): void => emitEvent(this.context.element, 'showStored', null);
}
