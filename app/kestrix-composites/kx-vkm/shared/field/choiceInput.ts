import type { ViewModelContext } from 'kxs/kxcomposite';
import { computed } from 'kxs/kxobservable';
import { type ChoiceProperties, choicesOf } from './choices.ts';
import { FormInput, type InputState } from './formInput.ts';

/**
 * Input whose control searches a list for the typed text, and discards the text when the user leaves the field. The
 * input chooses the entry with exactly this name, or reports that there is none.
 */
export abstract class ChoiceInput extends FormInput<ChoiceProperties> {
  #typedText = '';
  /** Whether the user has tapped the field, or pressed a key in it, since it reported an unknown text. */
  #isReviewed = false;
  readonly #state = {
    ...this.item.props,
    invalidMessage: computed(() => {
      const { unreadable, invalidMessage } = this.item.props;
      return unreadable.value ? this.translate('errorMessages.NOT_IN_LIST', unreadable.value) : invalidMessage.value;
    }),
  };

  constructor(context: ViewModelContext<ChoiceProperties>) {
    super(context);
    const { element } = context;
    element.addEventListener('input', ({ target }) => {
      if (target instanceof HTMLInputElement) this.#typedText = target.value.trim();
    });
    element.addEventListener('pointerdown', () => {
      this.#isReviewed = true;
    });
    element.addEventListener('keydown', ({ key }) => {
      if (key !== 'Tab') this.#isReviewed = true;
    });
    element.addEventListener('focusout', ({ target }) => {
      // The form puts the focus into the field to report the text. Another tap on Save must not accept the old value.
      if (!this.#typedText && !this.#isReviewed) return;
      // The control keeps the text while the user is in its list, unless it's already the name of the value.
      const isSearching = target instanceof HTMLInputElement && target.value.trim() === this.#typedText;
      const named = this.#findNamed(this.#typedText);
      if (!isSearching || !this.#typedText || (named && this.isChosen(named.value))) this.#acceptTypedText();
    });
  }

  override get state(): InputState {
    return this.#state;
  }

  protected abstract isChosen(value: unknown): boolean;

  protected abstract choose(value: unknown): void;

  /** Call this when the field has a new value. */
  protected forgetTypedText(): void {
    this.#typedText = '';
    this.item.props.unreadable.value = '';
  }

  get #choices() {
    return choicesOf(this.item, this.context.properties.lovData);
  }

  #findNamed(text: string) {
    return this.#choices.find(({ label }) => label.toLowerCase() === text.toLowerCase());
  }

  #acceptTypedText(): void {
    const typedText = this.#typedText;
    this.forgetTypedText();
    const text = typedText.toLowerCase();
    const choices = this.#choices;
    if (!text || choices.length === 0) return;
    const named = this.#findNamed(text);
    if (named) {
      if (!this.isChosen(named.value)) this.choose(named.value);
    } else if (!choices.some(({ label, value }) => this.isChosen(value) && label.toLowerCase().includes(text))) {
      this.item.props.unreadable.value = typedText;
      this.#isReviewed = false;
      this.state.touched.value = true;
    }
  }
}
