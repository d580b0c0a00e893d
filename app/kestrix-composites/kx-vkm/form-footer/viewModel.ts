/*
 * Derives the footer's button from the `props` that it shares with the page's header, and turns a
 * press into a `secondaryAction` event on the element, unless the button is busy.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { computed } from 'kxs/kxobservable';
import { emitEvent } from '../shared/elementEvents.ts';
import { readSecondaryControl } from '../slim-header/display.ts';
import type { FormFooterProperties } from './index.ts';

export class FormFooterViewModel {
  readonly button = computed(() => readSecondaryControl(this.context.properties.props ?? {}));

  constructor(private readonly context: ViewModelContext<FormFooterProperties>) {}

  readonly press = (): void => {
    if (!this.button.peek().isBusy) emitEvent(this.context.element, 'secondaryAction', null);
  };
}
