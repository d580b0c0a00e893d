import type { ViewModelContext } from 'kxs/kxcomposite';

export interface CardButtonProperties {
  text?: string | undefined;
  icon?: string | undefined;
  /** Whether the button looks different when it's selected. */
  hasState?: boolean | undefined;
  selected?: boolean | undefined;
  mode?: 'add' | 'objective' | undefined;
  /** True for alternatives to answering a question, such as skipping it. Read once. */
  invertColor: boolean;
  /** This and the next two properties have no effect here. The surrounding element uses them. */
  componentId?: string | undefined;
  action?: string | undefined;
  uppercaseText?: boolean | undefined;
}

export class cardActionViewModel {
  readonly #inverted: string;

  constructor(private readonly context: ViewModelContext<CardButtonProperties>) {
    this.#inverted = context.properties.invertColor ? '-inverted' : '';
    context.element.classList.add('kx-vkm-component');
  }

  get boxClasses(): Readonly<Record<string, boolean>> {
    const { mode } = this.context.properties;
    return {
      [`button-item-container${this.#inverted}`]: true,
      'button-item-container-unselected': this.state === 'off',
      'button-item-text-light': mode === 'add',
      'button-item-container-no-border': mode === 'add',
      'has-border': mode === 'objective',
    };
  }

  get labelClasses(): Readonly<Record<string, boolean>> {
    const { mode } = this.context.properties;
    return {
      [`button-item-text${this.#inverted}`]: true,
      'button-item': true,
      'button-item-text-dark': this.state === 'off',
      'button-item-text-light': mode === 'add',
      'button-item-text-bold': mode === 'objective',
    };
  }

  get state(): 'on' | 'off' | undefined {
    const { hasState, selected } = this.context.properties;
    if (!hasState) return undefined;
    return selected ? 'on' : 'off';
  }
}
