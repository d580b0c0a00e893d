import type { ViewModelContext } from 'kxs/kxcomposite';
import { translate } from '../../../i18n/translate.ts';

export interface ProgressScreenProperties {
  progressMessage: string;
  /** From 0 to 100. */
  progressValue: number;
}

export class progressScreenViewModel {
  readonly cancelLabel = translate('labels.cancel');

  constructor(private readonly context: ViewModelContext<ProgressScreenProperties>) {}

  readonly cancel = (): void => {
    this.context.element.dispatchEvent(new CustomEvent('cancelAction'));
  };
}
