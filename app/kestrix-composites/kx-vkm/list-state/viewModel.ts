/*
 * Turns the element's properties into what the view shows, and the user's two choices into events
 * without details. The view's values are computed from the context, so this class keeps no state
 * of its own.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { computed } from 'kxs/kxobservable';
import { say } from '../../../i18n/list.ts';
import type { KeyOf } from '../../../i18n/translate.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import type { ListStateProperties } from './index.ts';

export type PanelText = KeyOf<typeof say>;

/** Texts that explain why records after the last card are missing. */
const restTexts: Readonly<Record<string, KeyOf<typeof say> | undefined>> = {
  failed: 'list.REST_FAILED',
  unknown: 'list.REST_OFFLINE',
  unsure: 'list.REST_UNSURE',
};

export class ListStateViewModel {
  readonly showsSkeletons = computed(
    () => this.context.properties.loading || this.context.properties.rest === 'waiting',
  );
  /**
   * Undefined for an empty `rest`, and also for "waiting", which shows skeletons instead of a
   * text.
   */
  readonly restText = computed(() => restTexts[this.context.properties.rest ?? '']);
  /** Contains the panel that replaces the cards, or nothing. */
  readonly panels = computed(() => {
    // A list of one or none lets the view repeat over it.
    const { missing } = this.context.properties;
    return missing ? [missing] : [];
  });
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<ListStateProperties>) {}

  readonly tryAgain = (): void => emitEvent(this.context.element, 'tryAgain', null);
  readonly showStored = (): void => emitEvent(this.context.element, 'showStored', null);
}
