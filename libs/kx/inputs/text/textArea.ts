/*
 * Declares the properties of the multi-line text field and implements its widget. The declaration
 * supplies the defaults and the option types of the class, and `defineWidget` joins the two at the
 * end. What the class adds to its base is the height that follows the text: an `AutoSize` object
 * is replaced when its options change, begins and ends with the resources of the widget, and is
 * updated after a text has been displayed.
 */
import { type ElementOf, element } from '../../elements/element.ts';
import { anything, number, oneOf, record } from '../../elements/property.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import type { ControlOptionsOf } from '../editableValue/editableValueOptions.ts';
import { AutoSize } from './autoSize.ts';
import { InputBase } from './inputBase.ts';
import { attributesOfInnerInput, converter, lengthMembers, textDetails, textProperties } from './textOptions.ts';

export const textArea = element(
  'kx-text-area',
  {
    ...textProperties,
    value: anything().writeback(),
    converter,
    length: record({ ...lengthMembers, counter: oneOf('none', 'remaining').or('none') }),
    /** Maximum number of rows when the text area grows with its text. -1 for no limit, 0 for a fixed size. */
    maxRows: number.or(0),
    resizeBehavior: oneOf('both', 'horizontal', 'none', 'vertical').or('none'),
    rows: number.onInnerElement(),
  },
  {
    ...textDetails,
    extension: { _INNER_ELEM: 'textarea', _GLOBAL_TRANSFER_ATTRS: [...attributesOfInnerInput, 'autocapitalize'] },
  },
);

export type TextAreaOptions = ControlOptionsOf<typeof textArea>;

declare global {
  interface HTMLElementTagNameMap {
    'kx-text-area': ElementOf<typeof textArea, TextArea>;
  }
}

/** A multi-line text field. */
export class TextArea extends InputBase<TextAreaOptions> {
  static override readonly widgetName: string = 'kxTextArea';
  static override readonly defaults: object = textArea.defaults;

  /**
   * Undefined while `maxRows` is 0 or not set, hence the optional calls below.
   */
  #autoSize: AutoSize | undefined;

  override _GetDefaultStyleClass(): string {
    return 'kx-textarea';
  }

  protected override _AfterCreate(): void {
    super._AfterCreate();
    this.#updateAutoSize();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#autoSize?.begin();
  }

  /**
   * Ends the automatic sizing before the base class releases its resources, the reverse of the
   * order in `_SetupResources`.
   */
  protected override _ReleaseResources(): void {
    this.#autoSize?.end();
    super._ReleaseResources();
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (name === 'maxRows' || name === 'resizeBehavior') this.#updateAutoSize();
  }

  protected override _AfterDisplayText(text: string): void {
    super._AfterDisplayText(text);
    this.#autoSize?.update();
  }

  /**
   * `AutoSize` receives the limit when it is constructed, so a new limit needs a new object. The
   * old one is ended first, so that two never work on the same element. A limit of -1 is truthy
   * and creates one; 0 does not.
   */
  #updateAutoSize(): void {
    const { input } = this;
    input.style.resize = this.option('resizeBehavior') ?? 'none';
    this.#autoSize?.end();
    const maxRows = this.option('maxRows');
    this.#autoSize = maxRows && input instanceof HTMLTextAreaElement ? new AutoSize(input, maxRows) : undefined;
    this.#autoSize?.begin();
  }
}

defineWidget(textArea, TextArea);
