import type { ViewModelContext } from 'kxs/kxcomposite';
import { computed } from 'kxs/kxobservable';
import { say } from '../../../i18n/errorInfo.ts';
import { raise } from '../shared/elementEvents.ts';
import { panelsByType } from './panels.ts';

export interface ErrorInfoProperties {
  /** An `ErrorInfoType`. Screens bind their own state to it: any other text shows nothing. */
  type: string;
  objectLabelSingular: string;
  /** The label of the action for which nobody was found. */
  action: string;
  /** Offers a button, of which it tells by "tryAgain". */
  canRetry: boolean;
}

export class errorInfoViewModel {
  readonly panel = computed(() => panelsByType.get(this.context.properties.type));
  readonly scene = computed(() => `error-info-scene-${this.panel.value?.scene ?? 'empty'}`);
  readonly message = computed(() => this.#text('message'));
  readonly title = computed(() => {
    const property = this.panel.value?.titleWith;
    return this.#text('title', property && this.context.properties[property]);
  });

  constructor(private readonly context: ViewModelContext<ErrorInfoProperties>) {
    context.element.classList.add('background-illustration-5');
  }

  readonly translate = say;
  readonly tryAgain = (): void => raise(this.context.element, 'tryAgain', null);

  #text(line: 'title' | 'message', parameter = ''): string {
    const key = this.panel.value?.[line];
    return key ? say(key, parameter) : '';
  }
}
