import type { ViewModelContext } from 'kxs/kxcomposite';
import { Translations } from 'kxs/kxtranslation';

export class progressScreenViewModel {
  readonly cancelLabel = Translations.getTranslatedString('labels.cancel');

  constructor(private readonly context: ViewModelContext) {}

  readonly cancel = (): void => {
    this.context.element.dispatchEvent(new CustomEvent('cancelAction'));
  };
}
