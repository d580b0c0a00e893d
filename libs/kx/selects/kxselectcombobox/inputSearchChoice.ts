/*
 * Adds a search button to the single-value combobox and reports searches through the `update`
 * callback. Enter and the button both close the dropdown, commit the typed text and then report
 * it. Choosing a suggestion skips that commit, because the base class has already handled the
 * selection, and goes straight to the report.
 */
import { VALIDATION_MODE } from '../../inputs/editableValue/validationRequest.ts';
import { focusFieldByButton } from '../../kernel/dom/focusFieldByButton.ts';
import type { WidgetCallback } from '../../widget/events.ts';
import type { ValueChangeTrigger } from './chosenValue.ts';
import { Combobox } from './combobox.ts';
import { type ComboboxOptions, kxComboboxOne } from './comboboxOptions.ts';
import type { OptionItem } from './optionItem.ts';

export interface InputSearchOptions extends ComboboxOptions {
  /** Called for each search, even if the text is the same. */
  update?: WidgetCallback | null;
}

/** A search field with suggestions and a search button, for a native input of the application. */
export class InputSearchChoice extends Combobox<InputSearchOptions> {
  static override readonly widgetName: string = 'kxInputSearch';
  static override readonly defaults: object = kxComboboxOne.defaults;

  protected override readonly isMultiple = false;
  readonly #button = document.createElement('a');

  override _GetDefaultStyleClass(): string {
    return 'kx-inputsearch';
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const button = this.#button;
    button.className = 'kx-inputsearch-search-button vkm-icon';
    button.role = 'button';
    button.ariaLabel = this.getTranslatedString('search');
    button.textContent = 'search';
    focusFieldByButton(button, this.input);
    button.addEventListener('click', (event) => {
      // Returns before the event is stopped, so a click on a field that can't be edited continues
      // as usual.
      if (!this._IsEditable()) return;
      event.preventDefault();
      event.stopPropagation();
      void this.#search(event, 'search_icon_clicked');
    });
    this._AppendToField(button);
  }

  protected override _attachDetachEventHandlers(): void {
    super._attachDetachEventHandlers();
    // A link has no disabled state of its own, so a class and an ARIA attribute express it. Null
    // removes the attribute.
    this.#button.classList.toggle('kx-disabled', !this._IsEditable());
    this.#button.ariaDisabled = this._IsEditable() ? null : 'true';
  }

  protected override _HasArrow(): boolean {
    return false;
  }

  protected override async _OnSelect(item: OptionItem, event: Event): Promise<boolean> {
    const isDone = await super._OnSelect(item, event);
    if (isDone) await this.#reportChoice(event, 'option_selected');
    return isDone;
  }

  /** A search doesn't wait for its suggestions. */
  protected override _FindComingByText(): undefined {
    return undefined;
  }

  protected override _HandleEnter(event: KeyboardEvent): boolean {
    // Not awaited: the key counts as handled before the commit and the validation have finished.
    void this.#search(event, 'enter_pressed');
    return true;
  }

  async #search(event: Event, trigger: ValueChangeTrigger): Promise<void> {
    this._CloseDropdown();
    // The order matters, because the report reads the `value` option, which should already hold
    // the committed text.
    if (await this._CommitText(event, trigger)) await this.#reportChoice(event, trigger);
  }

  async #reportChoice(event: Event, trigger: ValueChangeTrigger): Promise<void> {
    const request = { validationMode: VALIDATION_MODE.VALIDATORS_ONLY, _context: { optionMetadata: { trigger } } };
    const value = await this._AsyncValidate(this.readOption('value'), event, request);
    // Only undefined stops the report here. Null is a valid empty search and goes on.
    if (value === undefined || !this.isValid()) return;
    // The value is sent as a list: "cork" becomes ["cork"], and null becomes an empty list.
    this._trigger('update', event, { value: value === null ? [] : [value], optionMetadata: { trigger } });
  }
}
