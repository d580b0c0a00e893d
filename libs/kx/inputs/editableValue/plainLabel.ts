import { Label } from '../../controls/label/label.ts';
import { createWidget } from '../../widget/elementWidgets.ts';
import { addIdReference, removeIdReference } from '../../widget/idReferences.ts';
import type { HelpOption } from './editableValueOptions.ts';

/** Finds the label of a plain element in the application's markup, by "aria-labelledby" or "for". */
function findLabel(element: HTMLElement): HTMLElement | null {
  const findByLabelledBy = (owner: Element | null | undefined) =>
    document.getElementById(owner?.getAttribute('aria-labelledby') ?? '');
  const labelFor = element.id ? document.querySelector<HTMLElement>(`label[for="${CSS.escape(element.id)}"]`) : null;
  return findByLabelledBy(element) ?? labelFor ?? findByLabelledBy(element.parentElement?.closest('[aria-labelledby]'));
}

/** Label of a plain widget. It also shows that a value is required, and an icon if there is help. */
export class PlainLabel {
  readonly element: HTMLElement;
  readonly #widget: Label;

  private constructor(
    label: HTMLElement,
    private readonly control: HTMLElement,
    styleClass: string,
  ) {
    this.element = label;
    this.#widget = createWidget(Label, label, { rootAttributes: { class: `${styleClass}-label` } });
  }

  static find(control: HTMLElement, styleClass: string): PlainLabel | undefined {
    const label = findLabel(control);
    return label ? new PlainLabel(label, control, styleClass) : undefined;
  }

  get #helpId(): string {
    return `${this.element.id}_helpIcon`;
  }

  showRequired(isRequired: boolean): void {
    this.#widget.option('showRequired', isRequired);
  }

  /** Adds the label's "required" mark to the description of a control that doesn't support "aria-required". */
  describeRequired(isRequired: boolean): void {
    this.#describe(`${this.element.id}_requiredIcon`, isRequired);
  }

  showHelp({ definition = null, source = null }: HelpOption): void {
    this.#widget.option('help', { definition, source });
    this.#describe(this.#helpId, Boolean(definition || source));
  }

  refresh(): void {
    this.#widget.refresh();
  }

  getHelpIcon(): HTMLElement | null {
    return document.getElementById(this.#helpId);
  }

  remove(): void {
    this.#widget.destroy();
  }

  #describe(id: string, shouldAdd: boolean): void {
    const change = shouldAdd ? addIdReference : removeIdReference;
    change(this.control, 'aria-describedby', id);
  }
}
