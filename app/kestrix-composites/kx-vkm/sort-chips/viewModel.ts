/*
 * Derives what the buttons show from the `sort` property, and reports presses as events on the
 * element without changing the order itself.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { computed } from 'kxs/kxobservable';
import { say } from '../../../i18n/list.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import type { SortChipsProperties } from './index.ts';

export class SortChipsViewModel {
  readonly label = computed(() => this.context.properties.sort?.label);
  /**
   * Without a `sort`, the optional chain gives undefined, so this is false. Negating the result
   * instead would make it true.
   */
  readonly isReversible = computed(() => this.context.properties.sort?.name.startsWith('_') === false);
  readonly isAscending = computed(() => this.context.properties.sort?.direction === 'ascending');
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<SortChipsProperties>) {}

  readonly chooseSort = (): void => emitEvent(this.context.element, 'chooseSort', null);
  readonly toggleDirection = (): void => emitEvent(this.context.element, 'toggleDirection', null);
}
