import { checkSource } from '../../controls/label/checkSource.ts';
import { startAnimation } from '../../kernel/animation/startAnimation.ts';
import { isFormFieldTarget } from '../../kernel/dom/isFormFieldTarget.ts';
import { ListenerGroup } from '../../kernel/dom/listenerGroup.ts';
import { makeFocusable } from '../../kernel/dom/makeFocusable.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import type { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import type { MessagingContent } from '../../messages/strategies/messagingContent.ts';
import { MessagingStrategy } from '../../messages/strategies/messagingStrategy.ts';
import { renderText } from '../../messages/strategies/renderMessages.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';
import { addBusyState } from './busyState.ts';
import { fadeIn, fadeOut } from './fade.ts';

function renderLines(lines: readonly string[]): readonly Node[] {
  return lines.flatMap((line, index) => {
    const text = document.createTextNode(line);
    return index === 0 ? [text] : [document.createElement('br'), text];
  });
}

function renderLink(source: string): HTMLElement {
  checkSource(source);
  const link = document.createElement('a');
  link.className = 'kx-helphints-anchor';
  link.href = source;
  link.target = '_blank';
  link.rel = 'noopener';
  link.tabIndex = 0;
  link.textContent = Translations.getTranslatedString('kx-kxEditableValue.helpSourceText');
  // The listeners that this adds are on the link itself, so they don't need to be removed.
  makeFocusable({ element: link, applyHighlight: true });
  return link;
}

/** Shows hints and a link to more help below the control. In text fields, only while they have the focus. */
export class InlineHelpHintsStrategy extends MessagingStrategy<AssistedControl> {
  readonly #element = document.createElement('div');
  readonly #listeners = new ListenerGroup();

  constructor(
    parts: readonly string[],
    private readonly container: HTMLElement,
  ) {
    super(parts);
    this.#element.className = 'kx-helphints-inline-container';
  }

  override activate(messaging: ComponentMessaging<AssistedControl>): void {
    super.activate(messaging);
    const control = this.GetComponent();
    if (!control) return;
    const root = control._getRootElement();
    const listeners = this.#listeners;
    listeners.add(root, 'helpHintsChanged', () => this.#showOrRemove());
    if (control._ShowHelpHints() === 'focus') {
      listeners.add(root, 'focusin', ({ target, relatedTarget }) => {
        if (this.#isInText(target) && !this.#isInText(relatedTarget)) void this.#open(control);
      });
      listeners.add(root, 'focusout', ({ relatedTarget }) => {
        if (!this.#isInText(relatedTarget)) void this.#close(control);
      });
    }
    this.#showOrRemove();
  }

  override reactivate(parts: readonly string[]): void {
    super.reactivate(parts);
    this.#showOrRemove();
  }

  override deactivate(): void {
    this.#listeners.end();
    this.#remove();
    super.deactivate();
  }

  override shouldUpdate(content: MessagingContent): boolean {
    return ['title', 'validatorHint', 'converterHint', 'validityState'].some((part) => part in content);
  }

  override update(): void {
    this.#showOrRemove();
  }

  get #shouldShow(): boolean {
    const control = this.GetComponent();
    if (!control) return false;
    return control._ShowHelpHints() === 'always' || this.#isInText(document.activeElement);
  }

  /**
   * Whether a text field or its hints contain the target. On phones, the focus returns to the field's icon after a date
   * was chosen. If hints appeared then, everything below would move while the user taps the next field.
   */
  #isInText(target: EventTarget | null): boolean {
    if (!(target instanceof Node) || !this.GetComponent()?._getRootElement().contains(target)) return false;
    return isFormFieldTarget(target) || this.#element.contains(target);
  }

  #showOrRemove(): void {
    if (this.#shouldShow) this.#render();
    else this.#remove();
  }

  async #open(control: AssistedControl): Promise<void> {
    if (this.#render()) await startAnimation(this.#element, 'inline-hints-open', fadeIn, control);
  }

  async #close(control: AssistedControl): Promise<void> {
    // The hints stay if only the browser window has lost the focus, not the field.
    if (this.#shouldShow || !this.#element.isConnected) return;
    const release = addBusyState(control, 'inline help hints');
    try {
      await startAnimation(this.#element, 'inline-hints-close', fadeOut, control);
    } finally {
      // The focus may have returned during the animation.
      if (!this.#shouldShow) this.#remove();
      release();
    }
  }

  /** Returns false if there is no help to show. */
  #render(): boolean {
    const control = this.GetComponent();
    const text = control ? this.#renderText(control) : [];
    const source = control?.readOption('helpHints.source');
    const parts = [...(text.length > 0 ? [text] : []), ...(source ? [[renderLink(String(source))]] : [])];
    if (parts.length === 0) {
      this.#remove();
      return false;
    }
    const lines = parts.map((nodes) => {
      const line = document.createElement('div');
      line.append(...nodes);
      return line;
    });
    this.#element.replaceChildren(...lines);
    if (this.#element.parentElement !== this.container) this.container.append(this.#element);
    this.container.classList.add('kx-has-helphints');
    this.AddAriaDescribedByForInlineMessaging(this.#element);
    return true;
  }

  /** Returns the first text that is available, in order of priority. */
  #renderText(control: AssistedControl): readonly Node[] {
    const instruction = control.readOption('help.instruction');
    if (instruction) return [renderText(String(instruction))];
    const validatorHints = this.ShowValidatorHint() ? this.GetValidatorHints() : [];
    if (validatorHints.length > 0) return renderLines(validatorHints);
    const definition = control.readOption('helpHints.definition');
    if (definition) return renderLines([String(definition)]);
    if (!this.ShowConverterHint()) return [];
    // If the text can't be parsed, the error may have the same wording as the hint. The hint is then left out.
    const details = this.GetMessages().map(({ detail }) => detail);
    return renderLines(this.GetConverterHint().filter((hint) => !details.includes(hint)));
  }

  #remove(): void {
    if (!this.#element.parentElement) return;
    this.RemoveAriaDescribedByForInlineMessaging(this.#element);
    this.#element.remove();
    this.container.classList.remove('kx-has-helphints');
  }
}
