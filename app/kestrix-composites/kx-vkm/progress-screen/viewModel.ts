/*
 * Supplies the label of the Cancel button and reports each press as "cancelAction". It stops
 * nothing itself, so repeated presses emit again.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { say } from '../../../i18n/common.ts';

export interface ProgressScreenProperties {
  progressMessage: string;
  /** From 0 to 100. */
  progressValue: number;
}

export class progressScreenViewModel {
  readonly cancelLabel = say('labels.cancel');

  constructor(private readonly context: ViewModelContext<ProgressScreenProperties>) {}

  readonly cancel = (): void => {
    this.context.element.dispatchEvent(new CustomEvent('cancelAction'));
  };
}
