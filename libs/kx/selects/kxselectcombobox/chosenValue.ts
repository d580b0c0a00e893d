import { requireVisibleValue } from '../../inputs/editableValue/requireVisibleValue.ts';
import { VALIDATION_MODE, type ValidationRequest } from '../../inputs/editableValue/validationRequest.ts';
import { InputBase } from '../../inputs/text/inputBase.ts';
import { compareValues } from '../../kernel/equality.ts';
import { isPromise } from '../../kernel/isPromise.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { LatestRequest } from '../../kernel/latestRequest.ts';
import { Logger } from '../../kernel/logger.ts';
import { repeatTask } from '../../kernel/repeatTask.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { MoveJoiner } from '../../providers/moveJoiner.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { LookupRetry } from '../kxselectbase/lookupRetry.ts';
import type { ChoiceOptions } from './comboboxOptions.ts';
import { readDomOptions } from './domOptions.ts';
import { findOption, type OptionItem, toOptionItem } from './optionItem.ts';
import { LocalOptions, type OptionSource } from './optionSource.ts';
import { ProvidedOptions } from './providedOptions.ts';

/** User action that caused a new value. */
export type ValueChangeTrigger = 'option_selected' | 'enter_pressed' | 'blur' | 'search_icon_clicked';

export interface ChosenItem extends OptionItem {
  /** True if no option with this value has been found yet. */
  readonly isUnknown?: true;
}

const optionTags = 'kx-option, kx-optgroup';
const internalFlags = { _context: { internalSet: true, writeback: true } };
const isUnknownItem = ({ isUnknown }: ChosenItem) => isUnknown === true;
const isMissing = (value: unknown) => value === null || value === undefined;

/**
 * Base class of fields whose value is one or more options. The texts of the options are stored beside the value, in
 * `valueOption` or `valueOptions`, so that they can be shown before the options are available.
 */
export abstract class ChosenValue<Options extends ChoiceOptions = ChoiceOptions> extends InputBase<Options> {
  static override readonly widgetName: string = 'kxChosenValue';
  static override readonly defaults: object = {};

  protected abstract readonly isMultiple: boolean;
  #items: readonly ChosenItem[] = [];
  /** The user's last choice, until it becomes the value. A rejected choice stays here, to be validated again. */
  #candidate: { readonly value: unknown; readonly items: readonly OptionItem[] } | undefined;
  #source: OptionSource = new LocalOptions(() => []);
  /** The current value if no option has it and its text is unknown. The field then looks empty. */
  #valueWithoutOption: unknown = null;
  readonly #labelRequest = new LatestRequest();
  readonly #retry = new LookupRetry(this.element, () => this.#refreshLabels());
  #refreshLabels = this.#createLabelRefresh();
  #stopListening: (() => void) | undefined;

  /** Returns the option for a value that isn't in the list. Undefined if only listed values are allowed. */
  protected abstract _GetItemForCustomInput(value: unknown): OptionItem | undefined;

  /** The chosen options, in order. */
  protected get items(): readonly ChosenItem[] {
    return this.#items;
  }

  protected get _shownItems(): readonly OptionItem[] {
    return this.#items;
  }

  protected get source(): OptionSource {
    return this.#source;
  }

  protected override _InitOptions(given: Partial<Options>): void {
    super._InitOptions(given);
    this.store.write('value', this.#normalise(this.readOption('value')));
  }

  protected override _ComponentCreate(): void {
    // Moves the application's option elements from the input back to the host element. Later options are added there
    // too.
    if (this.host) this.host.element.append(...this.element.childNodes);
    this.#updateSource();
    this.#items = this.#presetItems;
    if (this.#items.length > 0 && this.#toValues(this.readOption('value')).length === 0) {
      this.store.write('value', this.#toValue(this.#items));
    }
    super._ComponentCreate();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#listenToProvider();
    // If the options are data, there are no elements to observe.
    if (this.readOption('options') === null) this.#observeElements();
  }

  protected override _ReleaseResources(): void {
    this.#stopListening?.();
    super._ReleaseResources();
  }

  /** Returns the value instead of its text, because the value is what is validated. */
  override _GetDisplayValue(): unknown {
    return this.#candidate ? this.#candidate.value : this.readOption('value');
  }

  override _getImplicitRequiredValidator(): ValidatorLike {
    const isVisible = (value: unknown) =>
      isMissing(value) ||
      !compareValues(value, this.#valueWithoutOption) ||
      !this.#items.some(isUnknownItem) ||
      compareValues(value, this.#candidate?.value);
    return requireVisibleValue(super._getImplicitRequiredValidator(), isVisible);
  }

  override _SetDisplayValue(value: unknown): void {
    const candidate = this.#candidate;
    this.#candidate = undefined;
    this.#labelRequest.invalidate();
    const knownItems = [...(candidate?.items ?? []), ...this.#items.filter(({ isUnknown }) => !isUnknown)];
    const values = this.#toValues(value);
    const items = this.#toItems(values, knownItems);
    this._ShowItems(items, candidate !== undefined);
    if (values.every((each) => findOption(knownItems, each))) this.#writeValueOptions(items);
    else void this.#fetchLabels(values);
  }

  /** The raw value is the displayed text, not the value. */
  override _SetRawValue(_displayValue: unknown, event?: Event | null): void {
    super._SetRawValue(this.input.value, event);
  }

  protected override _AfterDisplayText(): void {
    const separator = Translations.getTranslatedString('kx-converter.plural-separator');
    super._AfterDisplayText(this.#items.map(({ label }) => label).join(separator));
  }

  protected _ShowItems(items: readonly ChosenItem[], _isByUser: boolean): void {
    this.#items = items;
    this._AfterDisplayText();
    this._UpdateEmptyClass();
  }

  /** Updates the class that moves the label into an empty field. */
  protected _UpdateEmptyClass(): void {
    const isEmpty = this._shownItems.every(({ label }) => label === '') && this.input.value === '';
    this.widget().classList.toggle('kx-has-no-value', isEmpty);
  }

  /** Writes the texts before the value, so that listeners for the value can read them. */
  protected override _internalSetOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    const candidate = this.#candidate;
    if (candidate && values.some(([name]) => name === 'value')) this.#writeValueOptions(candidate.items, flags);
    super._internalSetOptions(values, flags);
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    super._setOption(name, name === 'value' ? this.#normalise(value) : value, flags);
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    if (name === 'options' || name === 'optionsKeys' || name === 'list') {
      this.#updateSource();
      this.#listenToProvider();
      this._HandleOptionsChange();
    } else if (name === this.#optionsName) {
      this.#updateValue();
    }
  }

  /** Makes these options the value if they are valid. Returns whether they are. */
  protected async _Choose(
    items: readonly OptionItem[],
    event: Event | null,
    trigger: ValueChangeTrigger,
    request: ValidationRequest = {},
  ): Promise<boolean> {
    const value = this.#toValue(items);
    this.#candidate = { value, items };
    const result = this._SetValue(value, event, {
      validationMode: VALIDATION_MODE.VALIDATORS_ONLY,
      doValueChangeCheck: false,
      ...request,
      _context: { ...request._context, optionMetadata: { trigger } },
    });
    return isPromise(result) ? await result : result;
  }

  /** Removes one of several chosen options. */
  protected _Unselect({ value }: OptionItem, event: Event): Promise<boolean> {
    const others = this.#items.filter((item) => !compareValues(item.value, value));
    return this._Choose(others, event, 'option_selected');
  }

  /** Called when the options change. The texts of the chosen values may have changed as well. */
  protected _HandleOptionsChange(): void {
    this.#refreshLabels();
  }

  get #optionsName(): 'valueOption' | 'valueOptions' {
    return this.isMultiple ? 'valueOptions' : 'valueOption';
  }

  /** The chosen options with their texts, as set by the application. */
  get #presetItems(): readonly OptionItem[] {
    const preset = this.readOption(this.#optionsName);
    const options: readonly unknown[] = Array.isArray(preset) ? preset : [preset];
    return options.map((option) => toOptionItem(option)).filter(({ value }) => !isMissing(value));
  }

  /** Applications can also set several values as one text, separated by commas. */
  #normalise(value: unknown): unknown {
    if (!this.isMultiple || typeof value !== 'string') return value;
    return value === '' ? [] : [...new Set(value.split(','))];
  }

  #toValues(value: unknown): readonly unknown[] {
    if (this.isMultiple) return Array.isArray(value) ? value : [];
    return isMissing(value) || value === '' ? [] : [value];
  }

  #toItems(values: readonly unknown[], knownItems: readonly ChosenItem[]): readonly ChosenItem[] {
    return values.map((value) => {
      const item = findOption(knownItems, value) ?? this._GetItemForCustomInput(value);
      // A single value without a known text isn't shown, because users wouldn't understand it. One of several values is
      // shown anyway, so that users can remove it.
      return item ?? { value, label: this.isMultiple ? String(value) : '', isUnknown: true };
    });
  }

  #toValue(items: readonly OptionItem[]): unknown {
    return this.isMultiple ? items.map(({ value }) => value) : (items[0]?.value ?? null);
  }

  #writeValueOptions(items: readonly OptionItem[], { _context }: OptionFlags = {}): void {
    const options = items.map(({ value, label, locked }) => ({ value, label, ...(locked && { locked }) }));
    const flags = { _context: { ..._context, ...internalFlags._context } };
    this.writeOption(this.#optionsName, this.isMultiple ? options : (options[0] ?? null), flags);
  }

  #updateValue(): void {
    const items = this.#presetItems;
    const value = this.#toValue(items);
    this.#labelRequest.invalidate();
    if (compareValues(value, this.readOption('value'))) {
      this._ShowItems(items, false);
      this.#updateValueWithoutOption(items, true);
      return;
    }
    this.#items = items;
    this.writeOption('value', value, internalFlags);
    this._AfterSetOptionValue('value', internalFlags);
  }

  #createLabelRefresh(): () => void {
    return repeatTask(async () => {
      const values = this.#toValues(this.readOption('value'));
      if (values.length > 0) await this.#fetchLabels(values);
    });
  }

  #updateSource(): void {
    // The previous source may never answer.
    this.#refreshLabels = this.#createLabelRefresh();
    const options = this.readOption('options');
    const keys = this.option('optionsKeys');
    if (DataProviderFeatureChecker.isDataProvider(options)) {
      this.#source = new ProvidedOptions(options, keys);
    } else if (Array.isArray(options)) {
      const items = options.map((option: unknown) => toOptionItem(option, keys));
      this.#source = new LocalOptions(() => items);
    } else {
      this.#source = new LocalOptions(() => {
        const list = document.getElementById(this.readText('list'));
        return readDomOptions(list ?? this._getRootElement());
      });
    }
  }

  #observeElements(): void {
    const observer = new MutationObserver((records) => {
      const nodes = records.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes]);
      const isOption = (node: Node) => node instanceof Element && node.matches(optionTags);
      const isInOption = ({ target }: MutationRecord) => {
        const element = target instanceof Element ? target : target.parentElement;
        return element?.closest(optionTags) !== null;
      };
      if (nodes.some(isOption) || records.some(isInOption)) this._HandleOptionsChange();
    });
    observer.observe(this._getRootElement(), { childList: true, characterData: true, subtree: true });
    this.resources.addEventListener('abort', () => observer.disconnect());
  }

  #listenToProvider(): void {
    this.#stopListening?.();
    const provider = this.readOption('options');
    if (this.areResourcesReleased || !DataProviderFeatureChecker.isDataProvider(provider)) return;
    const onChange = () => this._HandleOptionsChange();
    const moves = new MoveJoiner(onChange);
    provider.addEventListener('mutate', moves.handleEvent);
    provider.addEventListener('refresh', onChange);
    this.#stopListening = () => {
      this.#stopListening = undefined;
      provider.removeEventListener('mutate', moves.handleEvent);
      moves.drop();
      provider.removeEventListener('refresh', onChange);
    };
  }

  /** Without any options, `#valueWithoutOption` is null, because the option of the value may still arrive. */
  #updateValueWithoutOption([item]: readonly ChosenItem[], hasOptions: boolean): void {
    const valueWithoutOption = item && isUnknownItem(item) && item.label === '' && hasOptions ? item.value : null;
    if (compareValues(valueWithoutOption, this.#valueWithoutOption)) return;
    this.#valueWithoutOption = valueWithoutOption;
    if (this._IsRequired()) this._AfterSetOptionRequired();
  }

  /**
   * Finds the texts of the values. Values without an option are kept, because they may have been set before their
   * options.
   */
  async #fetchLabels(values: readonly unknown[]): Promise<void> {
    const isLatest = this.#labelRequest.start();
    const release = this._AddBusyState('the texts of the value');
    try {
      const answer = this.#source.findByValues(values);
      const found = isPromise(answer) ? await answer : answer;
      if (!isLatest()) return;
      this.#retry.handleSuccess();
      const items = this.#toItems(values, [...found, ...this.#items]);
      this._ShowItems(items, false);
      if (items.every(({ isUnknown }) => !isUnknown)) this.#writeValueOptions(items);
      this.#updateValueWithoutOption(items, found.length > 0 || !(this.#source instanceof LocalOptions));
    } catch (reason) {
      Logger.warn('Select: Failed to fetch the texts of the value: %o', reason);
      if (isLatest()) this.#retry.handleFailure(this.resources);
    } finally {
      release();
    }
  }
}
