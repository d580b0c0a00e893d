import type { ViewModelContext } from 'kxs/kxcomposite';
import { translate } from '../../../i18n/translate.ts';

export interface PrimaryActionProperties {
  icon: string;
  /** "dark" for a dark ground. */
  displayMode: string;
}

export class primaryActionViewModel {
  readonly label = translate('screenHeader.BACK');

  constructor(private readonly context: ViewModelContext<PrimaryActionProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  readonly goBack = (): void => {
    this.context.element.dispatchEvent(new CustomEvent('primaryHeaderAction'));
  };
}
