import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { translate } from '../../../i18n/translate.ts';
import type { ArrangedCardsProperties } from './index.ts';
import type { PersonaliseView } from './personaliseView.ts';

export class ArrangedCardsViewModel implements ViewModel<ArrangedCardsProperties> {
  readonly translate = translate;

  constructor(private readonly context: ViewModelContext<ArrangedCardsProperties>) {}

  get arranging(): PersonaliseView {
    return this.context.properties.arranging;
  }

  /** The button that was pressed is gone. */
  connected(): void {
    this.context.element.querySelector<HTMLElement>('.arranged-cards-help')?.focus({ preventScroll: true });
  }
}
