/*
 * Models buttons and switches as observable state. The choices of a group share one observable
 * that holds the pressed id, so choosing one releases the others without any of them knowing its
 * siblings.
 */
import { type Observable, observable } from 'kxs/kxobservable';

/** One of several buttons, of which one is pressed. */
export class Choice {
  constructor(
    readonly chosen: Observable<string>,
    readonly id: string,
    readonly label: string,
  ) {}

  readonly choose = (): void => {
    this.chosen.value = this.id;
  };
}

export class Switch<Name extends string = string> {
  readonly isOn = observable(false);

  constructor(readonly name: Name) {}

  readonly toggle = (): void => {
    this.isOn.value = !this.isOn.value;
  };
}

const logLevels = ['none', 'error', 'warn', 'info', 'trace'];

export const createLogLevels = (chosen: Observable<string>): readonly Choice[] =>
  logLevels.map((name) => new Choice(chosen, name, `settings.LOG_${name.toUpperCase()}`));
