import { BridgedElement } from '../../elements/bridgedElement.ts';
import type { ComponentMessaging } from '../../messages/strategies/componentMessaging.ts';
import { MessagingStrategy } from '../../messages/strategies/messagingStrategy.ts';
import { removeIdReference } from '../../widget/idReferences.ts';
import type { AssistedControl } from '../editableValue/assistedControl.ts';
import '../../controls/label/label.ts';

const labelEvents = ['labelHintChanged', 'requiredChanged', 'helpHintsChanged'];

/** Base class for strategies that add a label inside a form control. Subclasses decide where. */
export abstract class LabelStrategy extends MessagingStrategy<AssistedControl> {
  #label: HTMLElement | undefined;
  readonly #hint = document.createElement('span');
  readonly #update = () => this.#show();

  /** Returns the element that the label is added to, as its first child. Null if there should be no label. */
  protected abstract _GetLabelParent(control: AssistedControl): HTMLElement | null;

  /** Returns the class that marks the control as having an inside label. */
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
    this.#hint.id = `${root.id}|hint`;
    const label = document.createElement('kx-label');
    label.id = `${root.id}-labelled-by`;
    label.className = `${control._GetDefaultStyleClass()}-label`;
    label.setAttribute('data-kx-binding-provider', 'none');
    label.setAttribute('data-kx-internal', '');
    label.setAttribute('for', root.id);
    label.append(this.#hint);
    this.#label = label;
    this.#show();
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
    // The `kx-label` has added its own id to "labelled-by".
    removeIdReference(root, 'labelled-by', label.id);
    this.#label = undefined;
  }

  protected _CreateEventHandlers(): void {
    for (const type of labelEvents) this.GetComponent()?._getRootElement().addEventListener(type, this.#update);
  }

  protected _DeleteEventHandlers(): void {
    for (const type of labelEvents) this.GetComponent()?._getRootElement().removeEventListener(type, this.#update);
  }

  #show(): void {
    const control = this.GetComponent();
    if (!control || !this.#label) return;
    this.#hint.textContent = String(control.readOption('labelHint') ?? '');
    // All modes except these show help and the "required" text below the control, not at the label.
    const showsAssistance = ['compact', 'displayOptions'].includes(control._getResolvedUserAssistance());
    const help = (showsAssistance && control.readOption('helpHints')) || { definition: '', source: '' };
    const showRequired = showsAssistance && control.readOption('required') === true;
    if (this.#label instanceof BridgedElement) this.#label.setProperties({ showRequired, help });
  }
}
