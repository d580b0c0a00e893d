import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { say as commonTexts } from '../../../i18n/common.ts';
import { say as homeTexts } from '../../../i18n/home.ts';
import { say as reportsTexts } from '../../../i18n/reports.ts';
import { combineTopics } from '../../../i18n/translate.ts';
import type { ArrangedCardsProperties } from './index.ts';
import type { PersonaliseView } from './personaliseView.ts';

const say = combineTopics(commonTexts, homeTexts, reportsTexts);

export class ArrangedCardsViewModel implements ViewModel<ArrangedCardsProperties> {
  readonly translate = say;

  constructor(private readonly context: ViewModelContext<ArrangedCardsProperties>) {}

  get arranging(): PersonaliseView {
    return this.context.properties.arranging;
  }

  /** The pressed button is gone, so the help text takes the focus. */
  connected(): void {
    this.context.element.querySelector<HTMLElement>('.arranged-cards-help')?.focus({ preventScroll: true });
  }
}
