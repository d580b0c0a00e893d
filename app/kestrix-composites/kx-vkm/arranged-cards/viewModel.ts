/*
 * Hands the template the translation function and the view object that the owner sets as
 * `arranging`. It keeps no card state itself, so hiding, moving and storing cards all happen in
 * that object.
 */
import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { say } from '../../../i18n/home.ts';
import type { ArrangedCardsProperties } from './index.ts';
import type { PersonaliseView } from './personaliseView.ts';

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
