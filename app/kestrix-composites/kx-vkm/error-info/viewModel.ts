import type { ViewModelContext } from 'kxs/kxcomposite';
import { computed } from 'kxs/kxobservable';
import { say } from '../../../i18n/errorInfo.ts';
import { emitEvent } from '../shared/elementEvents.ts';
import { panelsByType } from './panels.ts';

export interface ErrorInfoProperties {
  /** An `ErrorInfoType`. Any other text shows nothing, so screens can bind their own state to it. */
  type: string;
  objectLabelSingular: string;
  /** Label of the action that no attendee supports, such as "Text". */
  action: string;
  /** Shows a button that emits "tryAgain". */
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
  readonly tryAgain = (): void => emitEvent(this.context.element, 'tryAgain', null);

  #text(line: 'title' | 'message', parameter = ''): string {
    const key = this.panel.value?.[line];
    return key ? say(key, parameter) : '';
  }
}
