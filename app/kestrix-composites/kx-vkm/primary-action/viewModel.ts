/*
 * Gives the element its shared style class and turns a tap into "primaryHeaderAction", dispatched
 * on the element itself without bubbling, so hosts must listen right there.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { say } from '../../../i18n/screenHeader.ts';

export interface PrimaryActionProperties {
  icon: string;
  /** "dark" for a dark background. */
  displayMode: string;
}

export class primaryActionViewModel {
  readonly label = say('screenHeader.BACK');

  constructor(private readonly context: ViewModelContext<PrimaryActionProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  readonly goBack = (): void => {
    this.context.element.dispatchEvent(new CustomEvent('primaryHeaderAction'));
  };
}
