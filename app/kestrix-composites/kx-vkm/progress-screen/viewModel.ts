import type { ViewModelContext } from 'kxs/kxcomposite';
import { Translations } from 'kxs/kxtranslation';

export interface ProgressScreenProperties {
  progressMessage: string;
  /** From 0 to 100. */
  progressValue: number;
}

export class progressScreenViewModel {
  readonly cancelLabel = Translations.getTranslatedString('labels.cancel');

  constructor(private readonly context: ViewModelContext<ProgressScreenProperties>) {}

  readonly cancel = (): void => {
    this.context.element.dispatchEvent(new CustomEvent('cancelAction'));
  };
}
