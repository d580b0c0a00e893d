import { BridgedElement } from '../../elements/bridgedElement.ts';
import type { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import { MessagingStrategy } from '../../messages/strategies/messagingStrategy.ts';
import { removeIdReference } from '../../widget/idReferences.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';

/** Puts the label into a form control. The classes below this one say where it goes. */
export abstract class LabelStrategy extends MessagingStrategy<AssistedControl> {
  #label: HTMLElement | undefined;
  #listeners: AbortController | undefined;

  /** What the label becomes the first element in; without it there is no label. */
  protected abstract _GetLabelParent(control: AssistedControl): HTMLElement | null;

  /** Tells on the control that its label is inside. */
  protected abstract _GetLabelClass(control: AssistedControl): string;

  override activate(messaging: ComponentMessaging<AssistedControl>): void {
    super.activate(messaging);
    this._CreateLabel();
  }

  override reactivate(parts: readonly string[]): void {
    super.reactivate(parts);
    this._DestroyLabel();
    this._CreateLabel();
  }

  override deactivate(): void {
    this._DestroyLabel();
    super.deactivate();
  }

  protected _CreateLabel(): void {
    const control = this.GetComponent();
    const parent = control && this._GetLabelParent(control);
    if (!parent) return;
    const root = control._getRootElement();
    this.GenerateIdIfNeeded(root);
    root.classList.add(this._GetLabelClass(control));
    const hint = document.createElement('span');
    hint.id = `${root.id}|hint`;
    const label = document.createElement('kx-label');
    label.id = `${root.id}-labelled-by`;
    label.className = `${control._GetDefaultStyleClass()}-label`;
    label.setAttribute('data-kx-binding-provider', 'none');
    label.setAttribute('data-kx-internal', '');
    label.setAttribute('for', root.id);
    label.append(hint);
    this.#label = label;
    this.#showHint();
    this.#showRequired();
    this.#showHelp();
    parent.prepend(label);
    this._CreateEventHandlers();
  }

  protected _DestroyLabel(): void {
    const control = this.GetComponent();
    const label = this.#label;
    this._DeleteEventHandlers();
    if (!control || !label) return;
    const root = control._getRootElement();
    root.classList.remove(this._GetLabelClass(control));
    label.remove();
    // The label wrote itself in there.
    removeIdReference(root, 'labelled-by', label.id);
    this.#label = undefined;
  }

  protected _CreateEventHandlers(): void {
    this.#listeners = new AbortController();
    const { signal } = this.#listeners;
    const root = this.GetComponent()?._getRootElement();
    root?.addEventListener('labelHintChanged', () => this.#showHint(), { signal });
    root?.addEventListener('requiredChanged', () => this.#showRequired(), { signal });
    root?.addEventListener('helpHintsChanged', () => this.#showHelp(), { signal });
  }

  protected _DeleteEventHandlers(): void {
    this.#listeners?.abort();
  }

  #showHint(): void {
    const hint = this.#label?.querySelector('[id$="|hint"]');
    if (hint) hint.textContent = String(this.GetComponent()?.readOption('labelHint') ?? '');
  }

  #showRequired(): void {
    this.#set('showRequired', this.GetComponent()?.readOption('required') === true && this.#bearsAssistance());
  }

  #showHelp(): void {
    const help = this.GetComponent()?.readOption('helpHints');
    this.#set('help', (this.#bearsAssistance() && help) || { definition: '', source: '' });
  }

  /** What stands below the control otherwise, the label has to tell. */
  #bearsAssistance(): boolean {
    return this.GetComponent()?._IsUserAssistanceInline() === false;
  }

  #set(property: string, value: unknown): void {
    if (this.#label instanceof BridgedElement) this.#label.setProperty(property, value);
  }
}
