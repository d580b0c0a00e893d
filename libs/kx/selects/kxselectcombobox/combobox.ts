import { _VALIDATE_METHOD_OPTIONS, VALIDATION_MODE } from '../../inputs/editableValue/validationRequest.ts';
import { replaceText } from '../../inputs/text/replaceText.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Logger } from '../../kernel/logger.ts';
import { ChoiceBase } from './choiceBase.ts';
import type { ChoiceDropdown } from './choiceDropdown.ts';
import type { ValueChangeTrigger } from './chosenValue.ts';
import type { ComboboxOptions } from './comboboxOptions.ts';
import { findOption, type OptionItem } from './optionItem.ts';
import type { FoundOptions } from './optionSource.ts';

/** Base class of choice fields that also accept values typed by the user. */
export abstract class Combobox<Options extends ComboboxOptions = ComboboxOptions> extends ChoiceBase<Options> {
  static override readonly widgetName: string = 'kxCombobox';
  static override readonly defaults: object = {};

  /** Whether the field contains typed text that isn't a value yet. */
  #hasTyped = false;
  /** The option that a single value had when the user began to type. */
  #editedItem: OptionItem | undefined;
  /** The text that is being validated. */
  #committedText: string | undefined;
  /** Event of the user's last edit, until the text is committed. */
  #lastEdit: Event | undefined;
  /** The user's choice of an option that hasn't arrived yet. */
  #laterChoice: Promise<boolean> | undefined;
  /** Texts for which the user has chosen options that haven't arrived yet, in a field with several values. */
  #comingEntries: readonly OptionItem[] = [];
  /** Whether the list was closed because there were no options. It reopens when options arrive. */
  #awaitsOptions = false;

  override _GetDefaultStyleClass(): string {
    return 'kx-combobox';
  }

  /** Also commits the typed text, because the user may not have left the field yet. */
  override validate(): boolean | Promise<'valid' | 'invalid'> {
    if (this.#comingEntries.length > 0 && this.#laterChoice) return this.#validateAfter(this.#laterChoice);
    if (!this.#hasTyped) return super.validate();
    // With several values, the last choice is complete now.
    const laterChoice = this.isMultiple ? undefined : this.#laterChoice;
    const comingOption = laterChoice ? undefined : this._FindComingByText(this._GetSearchText());
    if (comingOption) return this.#validateAfter(this.#awaitOption(comingOption));
    return (laterChoice ?? this.#commitTexts([this.input.value], '', null, 'enter_pressed')).then((isDone) =>
      isDone ? 'valid' : 'invalid',
    );
  }

  async #validateAfter(choice: Promise<unknown>): Promise<'valid' | 'invalid'> {
    await choice;
    const result = await this.validate();
    return result === true || result === 'valid' ? 'valid' : 'invalid';
  }

  override reset(): void {
    this.#hasTyped = false;
    this.#comingEntries = [];
    this.input.value = '';
    super.reset();
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.input.enterKeyHint = 'done';
    this._Listen('input', (event) => this.#handleTyping(event));
  }

  /** Converts only typed text. The value model calls this with `setPending` for values, which need no conversion. */
  override _parseValue(text: unknown, event?: Event | null, setPending = false): unknown {
    return setPending ? text : super._parseValue(text, event);
  }

  override _FormatValue(value: unknown): unknown {
    return value;
  }

  protected override _SelectVisible(items: readonly OptionItem[], text: string): readonly OptionItem[] {
    if (!this.isMultiple) return items;
    return items.flatMap((item) => {
      if (!item.children) return findOption(this.items, item.value) ? [] : [item];
      const children = this._SelectVisible(item.children, text);
      return children.length > 0 ? [{ ...item, children }] : [];
    });
  }

  /** With several values, the field is mainly for typing, so it has no arrow. */
  protected override _HasArrow(): boolean {
    return !this.isMultiple;
  }

  /** Closes the list if nothing matches, because users can enter their own values. */
  protected override _ShowResults(dropdown: ChoiceDropdown, found: FoundOptions, text: string): void {
    if (found.hasFailed || this._SelectVisible(found.items, text).length > 0) {
      super._ShowResults(dropdown, found, text);
      return;
    }
    this._CloseDropdown();
    this.#awaitsOptions = true;
  }

  protected override _CloseDropdown(): void {
    this.#awaitsOptions = false;
    super._CloseDropdown();
  }

  protected override get _awaitsOptions(): boolean {
    return super._awaitsOptions || (this.#awaitsOptions && document.activeElement === this.input);
  }

  protected override _GetItemForCustomInput(value: unknown): OptionItem {
    const converter = this._GetReadyConverter();
    return { value, label: String((converter?.format ? converter.format(value) : value) ?? '') };
  }

  protected override _GetSearchText(): string {
    return this.#hasTyped ? this.input.value.trim() : '';
  }

  protected override _ShowItems(items: readonly OptionItem[], isByUser: boolean): void {
    // During an asynchronous validation, the user may have continued typing.
    if (isByUser && !this.isMultiple) this.#hasTyped = this.input.value !== (this.#committedText ?? this.input.value);
    if (!this.isMultiple && !this.#hasTyped) replaceText(this.input, items[0]?.label ?? '');
    super._ShowItems(items, isByUser);
  }

  protected override async _OnSelect(item: OptionItem, event: Event): Promise<boolean> {
    const text = this.input.value;
    const isDone = await super._OnSelect(item, event);
    if (isDone && this.isMultiple) this.#keepUnfinishedText(text, '', event);
    this._CloseDropdown();
    return isDone;
  }

  protected override _HandleEnter(event: KeyboardEvent): boolean {
    const comingOption = this._findComingOption();
    if (!comingOption && !this.#hasTyped && !this.isDropdownOpen) return false;
    if (comingOption)
      this.#laterChoice = this.isMultiple
        ? this.#addLater(comingOption, event)
        : this.#chooseLater(comingOption, event);
    else void this._CommitText(event, 'enter_pressed');
    this._CloseDropdown();
    return true;
  }

  protected override get _shownItems(): readonly OptionItem[] {
    return [...super._shownItems, ...this.#comingEntries];
  }

  protected override _EndEdit(): void {
    if (!this.isMultiple) this.#laterChoice = undefined;
    // The options for the text may arrive too late.
    if (this.#lastEdit && this.#hasTyped) void this.#commitTexts([this.input.value], '', this.#lastEdit, 'blur');
    this.#lastEdit = undefined;
    super._EndEdit();
  }

  protected override _HandleLeaving(event: FocusEvent): void {
    void this._CommitText(event, 'blur');
  }

  /**
   * Converts the typed text to a value. If it may be the name of an option that hasn't arrived yet, waits for the
   * options. Returns false if the text was rejected.
   */
  protected async _CommitText(event: Event, trigger: ValueChangeTrigger): Promise<boolean> {
    if (this.#laterChoice && !this.isMultiple) return this.#laterChoice;
    const comingOption = this._FindComingByText(this._GetSearchText());
    if (comingOption) {
      // `#commitTexts` finds the option again, and reports the trigger.
      this.#laterChoice = this.isMultiple
        ? this.#addLater(comingOption, event)
        : this.#chooseLater(
            comingOption.then(() => undefined),
            event,
            trigger,
          );
      return this.#laterChoice;
    }
    this.#lastEdit = undefined;
    return !this.#hasTyped || this.#commitTexts([this.input.value], '', event, trigger);
  }

  /** Chooses an option as soon as it arrives. Commits the typed text if there is none. */
  async #chooseLater(
    comingOption: Promise<OptionItem | undefined>,
    event: Event,
    trigger: ValueChangeTrigger = 'enter_pressed',
  ): Promise<boolean> {
    const { value: typedText } = this.input;
    const option = await this.#awaitOption(comingOption);
    // The user may have continued typing.
    if (this.input.value !== typedText || !this._IsEditable()) return false;
    this.#laterChoice = undefined;
    return option ? this._OnSelect(option, event) : this.#commitTexts([typedText], '', event, trigger);
  }

  /**
   * Adds an option to the values as soon as it arrives, or the typed text if there is none. In the meantime, the text
   * is shown as an entry, and the user can type the next one.
   */
  async #addLater(
    comingOption: Promise<OptionItem | undefined>,
    event: Event,
    text = this.input.value,
    label = text.trim(),
  ): Promise<boolean> {
    const entry = { value: Symbol('coming option'), label, locked: true };
    const earlierChoice = this.#laterChoice;
    this.#comingEntries = [...this.#comingEntries, entry];
    this.#keepUnfinishedText(text, '', event);
    this._ShowEntries();
    const option = await this.#awaitOption(comingOption);
    await earlierChoice;
    // The form may have been reset.
    if (!this.#comingEntries.includes(entry)) return false;
    const item = option ?? this._FindByText(entry.label) ?? this.#convert(entry.label, event);
    const isDone = item !== undefined && (await this.#add(item, event));
    this.#comingEntries = this.#comingEntries.filter((each) => each !== entry);
    if (!isDone) this.#returnText(text, event);
    this._ShowEntries();
    return isDone;
  }

  async #add(item: OptionItem, event: Event): Promise<boolean> {
    return (
      findOption(this.items, item.value) !== undefined || this._Choose([...this.items, item], event, 'option_selected')
    );
  }

  /** Puts a rejected text back into the field, so that the user can correct it. */
  #returnText(text: string, event: Event): void {
    this.input.value = text + this.input.value;
    this.#hasTyped = true;
    this.#lastEdit = event;
    this._SetRawValue(this.input.value, event);
    this._UpdateEmptyClass();
  }

  async #awaitOption(comingOption: Promise<OptionItem | undefined>): Promise<OptionItem | undefined> {
    const release = this._AddBusyState('the option that matches the text');
    try {
      return await comingOption;
    } catch (reason) {
      Logger.warn('Select: Failed to fetch the options: %o', reason);
      return undefined;
    } finally {
      release();
    }
  }

  #handleTyping(event: Event): void {
    const { input } = this;
    if (!this.isMultiple) this.#laterChoice = undefined;
    // Ignores the space that most people type after a separator.
    if (this.isMultiple && input.value.trim() === '') input.value = '';
    if (!this.#hasTyped) [this.#editedItem] = this.items;
    this.#hasTyped = true;
    this.#lastEdit = event;
    this._SetRawValue(input.value, event);
    this._UpdateEmptyClass();
    const separator = this.isMultiple ? (this.option('separator') ?? '') : '';
    const parts = splitAt(input.value, separator);
    const unfinishedText = (parts.at(-1) ?? '').trimStart();
    if (parts.length > 1) this.#commitFinished(parts.slice(0, -1), unfinishedText, event);
    const searchText = unfinishedText.trim();
    const shouldSearch = searchText !== '' || (parts.length === 1 && this.isDropdownOpen);
    if (shouldSearch && searchText.length >= (this.option('minLength') ?? 0)) void this._UpdateResults(searchText);
    else this._CloseDropdown();
  }

  /** Commits the texts before the last separator. */
  #commitFinished(texts: readonly string[], unfinishedText: string, event: Event): void {
    const comingOptions = texts.map((text) => this._FindComingByText(text.trim()));
    if (!comingOptions.some(Boolean)) {
      void this.#commitTexts(texts, unfinishedText, event, 'enter_pressed');
      return;
    }
    for (const [at, text] of texts.entries()) {
      const textWithSeparator = this.input.value.slice(0, text.length + 1);
      const comingOption = comingOptions[at] ?? Promise.resolve(undefined);
      if (text.trim()) this.#laterChoice = this.#addLater(comingOption, event, textWithSeparator, text.trim());
      else this.#keepUnfinishedText(textWithSeparator, '', event);
    }
  }

  /** Converts texts to values. A rejected text stays in the field, so that the user can correct it. */
  async #commitTexts(
    texts: readonly string[],
    unfinishedText: string,
    event: Event | null,
    trigger: ValueChangeTrigger,
  ): Promise<boolean> {
    if (this._loading) await this._loading;
    const { value: typedText } = this.input;
    if (this.#isUnedited) {
      this.#keepUnfinishedText(typedText, '', event);
      return true;
    }
    const items: OptionItem[] = this.isMultiple ? [...this.items] : [];
    const previousCount = items.length;
    for (const text of texts.map((each) => each.trim()).filter(Boolean)) {
      const item = this._FindByText(text) ?? this.#convert(text, event);
      if (!item) return false;
      if (!findOption(items, item.value)) items.push(item);
    }
    const isChange = !this.isMultiple || items.length > previousCount || !this.isValid();
    const request = event ? {} : { ..._VALIDATE_METHOD_OPTIONS, validationMode: VALIDATION_MODE.VALIDATORS_ONLY };
    this.#committedText = typedText;
    const isDone = !isChange || (await this._Choose(items, event, trigger, request));
    this.#committedText = undefined;
    if (isDone) this.#keepUnfinishedText(typedText, unfinishedText, event);
    return isDone;
  }

  /** Whether the user has restored the text before the edit, while the application has set another value. */
  get #isUnedited(): boolean {
    const [item] = this.items;
    const edited = this.#editedItem;
    const isRestored = !this.isMultiple && this.input.value === (edited?.label ?? '');
    return isRestored && !compareValues(item?.value, edited?.value);
  }

  /** Leaves only the unfinished text in the field, and what the user has typed since. */
  #keepUnfinishedText(typedText: string, unfinishedText: string, event: Event | null): void {
    const { input } = this;
    if (this.isMultiple ? !input.value.startsWith(typedText) : input.value !== typedText) return;
    const text = unfinishedText + input.value.slice(typedText.length);
    this.#hasTyped = text !== '';
    input.value = this.isMultiple ? text : (this.items[0]?.label ?? '');
    this._SetRawValue(input.value, event);
    this._UpdateEmptyClass();
  }

  /** Returns undefined if the converter can't parse the text. The error is then shown to the user. */
  #convert(text: string, event: Event | null): OptionItem | undefined {
    const value = this._ParseValueShowErrors(text, event);
    return value === undefined ? undefined : { value, label: this._GetItemForCustomInput(value).label };
  }
}

function splitAt(text: string, separators: string): readonly string[] {
  const parts = [''];
  for (const letter of text) {
    if (separators.includes(letter)) parts.push('');
    else parts[parts.length - 1] += letter;
  }
  return parts;
}
