/*
 * Provides the shared behavior of sets in which each choice has its own input. `#updateChoices`
 * matches the sources in the page, `kx-option` elements or the application's inputs, with `Choice`
 * objects, and `#showChoices` draws them from the displayed value and the options. A user's change
 * takes the opposite way: the checked inputs give a new displayed value, which the base class then
 * handles. Sources change through a data provider or through the application's bindings, which a
 * mutation observer notices. Subclasses decide the type of input and how a value relates to the
 * choices.
 */
import { _labelledByUpdatedForSet } from '../../controls/label/labelledByUtils.ts';
import { boolean, object, onlyBound, record, string } from '../../elements/property.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { Context } from '../../kernel/busy/context.ts';
import { clickPressedItem, rememberItems } from '../../kernel/dom/clickPressedItem.ts';
import { keepFocusAmong } from '../../kernel/dom/keepFocusAmong.ts';
import { compareValues } from '../../kernel/equality.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';
import type { DataProvider } from '../../providers/contract.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { relocatingSlots } from '../../widget/slotRelocation.ts';
import { initializeOptionsFromDom } from '../editableValue/domOptions.ts';
import { EditableValue } from '../editableValue/editableValue.ts';
import {
  type EditableValueOptions,
  fieldProperties,
  fieldTranslations,
} from '../editableValue/editableValueOptions.ts';
import { requireVisibleValue } from '../editableValue/requireVisibleValue.ts';
import { type Choice, isOption, OptionChoice, type OptionElement } from './choice.ts';
import { InputChoice } from './inputChoice.ts';
import { type OptionRenderer, OptionsFromData, type OptionsKeys } from './optionsFromData.ts';
import '../../widget/option/option.ts';
import './choice.css';

/** Properties of all sets of choices. Each set adds its `value`. */
export const choiceProperties = {
  ...fieldProperties,
  readonly: boolean.or(false).consumes('readonly').asOption('readOnly'),
  /** Data for the choices, instead of `kx-option` elements. */
  options: object<DataProvider>(),
  /** Names of the row members that contain the label and the value. */
  optionsKeys: record({ label: string, value: string }),
  optionRenderer: onlyBound<OptionRenderer>(),
  /** `readonlyNoValue` is shown if the set is read-only and nothing is chosen. */
  translations: record({ ...fieldTranslations, readonlyNoValue: string }).or({}),
};

export interface ChoiceSetOptions extends EditableValueOptions {
  options?: DataProvider | null;
  optionsKeys?: OptionsKeys | null;
  optionRenderer?: OptionRenderer | null;
}

const directions = ['kx-choice-direction-column', 'kx-choice-direction-row'];

/** A few choices that are all visible, each with its own input. */
export abstract class ChoiceSet<Options extends ChoiceSetOptions = ChoiceSetOptions> extends EditableValue<Options> {
  /**
   * Gets the root's children in `_ComponentCreate` and gives them back in `destroy`. In a
   * read-only set it's also what takes the focus.
   */
  readonly #wrapper = document.createElement('div');
  readonly #noValue = document.createElement('span');
  #choices: readonly Choice[] = [];
  /**
   * The `tabindex` that the application gave to the root, which is passed on to the inputs.
   */
  #tabIndex = 0;
  /** Ids of the labels that currently name the set. */
  #labelIds = '';
  /** The value that the inputs show. It's only written to `value` if it's valid. */
  #displayValue: unknown = null;
  /**
   * Fields are initialized after the constructor of the base class has returned, so that
   * constructor must not call hooks that use them, such as `_ComponentCreate`.
   */
  readonly #optionsFromData = new OptionsFromData({
    root: this._getRootElement(),
    // Functions instead of values, so that a later render reads the current options.
    getKeys: () => this.option('optionsKeys') ?? {},
    getRenderer: () => this.option('optionRenderer'),
    addBusyState: () => {
      const root = this._getRootElement();
      return Context.getContext(root)
        .getBusyContext()
        .addBusyState({ description: () => `The component identified by "${root.id}" is fetching data` });
    },
    replaceOptions: (options) => {
      // Has to come before the removal, while the old rows are still in the page.
      rememberItems(this.#wrapper);
      this.#keepFocus(() => {
        relocatingSlots(() => {
          for (const choice of this.#choices) choice.remove();
          // Removing a choice takes its row and the option in it. This removes options that aren't
          // in the row of a choice, so that only the new ones are left.
          for (const option of this.#wrapper.querySelectorAll('kx-option')) option.remove();
          this.#wrapper.append(...options);
        });
        // Doesn't wait for the mutation observer, because the focus can only be restored once the
        // new choices exist. The observer then finds nothing left to do.
        this.#updateChoices();
      });
    },
  });

  protected abstract _GetInputType(): 'checkbox' | 'radio';

  /** Whether the displayed value contains the value of a choice. */
  protected abstract _IsChosen(value: unknown, displayValue: unknown): boolean;

  protected abstract _IsNothingChosen(displayValue: unknown): boolean;

  /** Returns the set's value for the checked choices. */
  protected abstract _ToValue(checkedValues: readonly unknown[]): unknown;

  /**
   * ARIA allows `aria-required` on the role `radiogroup` but not on `group`, which a set of
   * checkboxes has.
   */
  override _AriaRequiredUnsupported(): boolean {
    return this._GetInputType() === 'checkbox';
  }

  /** A set can't show a placeholder. */
  override _SetPlaceholder(): void {}

  /**
   * A read-only set has no inputs in the page, so its wrapper takes the focus. Otherwise it's the
   * checked radio button or the first enabled input, and the root if there is none.
   */
  override GetFocusElement(): HTMLElement {
    if (this.readOption('readOnly') === true) return this.#wrapper;
    const inputs = this.#choices.map(({ input }) => input).filter(({ disabled }) => !disabled);
    const chosen = this._GetInputType() === 'radio' ? inputs.find(({ checked }) => checked) : undefined;
    return chosen ?? inputs[0] ?? this._getRootElement();
  }

  override refresh(): void {
    super.refresh();
    this.#updateChoices();
  }

  override destroy(): void {
    super.destroy();
    for (const choice of this.#choices) choice.remove();
    this.#noValue.remove();
    // Moves the remaining children to where the wrapper was, so it has to come after the choices
    // have removed what they added.
    this.#wrapper.replaceWith(...this.#wrapper.childNodes);
  }

  protected get _choices(): readonly Choice[] {
    return this.#choices;
  }

  /** Without a custom element, reads options and the initial value from the inputs in the application's markup. */
  protected override _InitOptions(givenOptions: Partial<Options>): void {
    super._InitOptions(givenOptions);
    if (this.host) return;
    const attributes = [
      { attribute: 'disabled' },
      { attribute: 'readonly', option: 'readOnly' },
      { attribute: 'required' },
      { attribute: 'title' },
    ];
    initializeOptionsFromDom(attributes, givenOptions, this);
    // A value from the application wins over the `checked` attributes in the markup.
    if (givenOptions.value !== undefined) return;
    const checkedValues = this.#findSources().flatMap((source) =>
      source instanceof HTMLInputElement && source.checked ? [source.value] : [],
    );
    this.writeOption('value', this._ToValue(checkedValues), { _context: { internalSet: true, writeback: true } });
  }

  /** A value counts as missing if no choice shows it. Without any choices, they may still arrive. */
  override _getImplicitRequiredValidator(): ValidatorLike {
    // If the value is 'mon' and only 'tue' and 'wed' are left, it counts as missing. The value
    // itself isn't changed here.
    const isVisible = (value: unknown) =>
      this.#choices.length === 0 || this.#choices.some((choice) => this._IsChosen(choice.value, value));
    return requireVisibleValue(super._getImplicitRequiredValidator(), isVisible);
  }

  override _GetDisplayValue(): unknown {
    return this.#displayValue;
  }

  override _SetDisplayValue(value: unknown): void {
    this.#displayValue = value;
    this.#showChoices();
  }

  protected override _ComponentCreate(): void {
    const root = this._getRootElement();
    // Checked first, so that an unsuitable element is left as it was.
    if (root.localName === 'fieldset') {
      throw new Error(`${this.widgetName} cannot be bound to a fieldset. Use a div instead.`);
    }
    super._ComponentCreate();
    this.uniqueId();
    // Moves the tab stop from the root to the inputs, since otherwise the Tab key would stop at
    // both. Without the attribute it's 0.
    this.#tabIndex = Number(root.getAttribute('tabindex') ?? 0);
    root.removeAttribute('tabindex');
    const name = this._GetDefaultStyleClass();
    root.classList.add(name, 'kx-component');
    if (!directions.some((direction) => root.classList.contains(direction))) {
      root.classList.add('kx-choice-direction-column');
    }
    this.#wrapper.className = `${name}-wrapper`;
    // Copies the live list of nodes before moving them. A context menu stays a direct child of the
    // root.
    this.#wrapper.append(...[...root.childNodes].filter((node) => getSlotAssignment(node) !== 'contextMenu'));
    root.append(this.#wrapper);
    this.#noValue.className = 'kx-choice-item';
    this.#noValue.setAttribute('data-no-value-span', '');
    this.#wrapper.addEventListener('change', (event) => this.#handleChoice(event), { signal: this.ended });
    // Identifies a choice by its value and not by its row, since rows can be replaced or moved
    // between press and release. If 'meat' is pressed at index 1 and a new row moves it to index
    // 2, it's still found.
    const items = {
      findKey: (target: EventTarget | null) =>
        this.#choices.find(({ row }) => target instanceof Node && row.contains(target))?.value,
      findElement: (wanted: unknown) => this.#choices.find(({ value }) => compareValues(value, wanted))?.row,
      getDrawn: () => this.#choices.map(({ value, row }) => [value, row] as const),
    };
    clickPressedItem(this.#wrapper, items, this.ended);
  }

  protected override _AfterCreate(): void {
    super._AfterCreate();
    this.#updateChoices();
    this.#updateReadonly();
    this._refreshRequired(this._IsRequired());
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#optionsFromData.follow(this.option('options'));
    // The application's bindings can add and remove options.
    const observer = new MutationObserver(() => {
      // The set's own changes, such as adding a separator, also trigger the observer. The
      // comparison stops them from causing an endless series of updates. The count reveals added
      // options, and `isPresent` reveals an option that was removed or moved out of its row even
      // if another one has taken its place.
      const sources = this.#findSources();
      const isSame = sources.length === this.#choices.length && this.#choices.every(({ isPresent }) => isPresent);
      if (!isSame) this.#keepFocus(() => this.#updateChoices());
    });
    observer.observe(this.#wrapper, { childList: true, subtree: true });
    // The observer belongs to the resources, so `_SetupResources` creates a new one each time.
    this.resources.addEventListener('abort', () => observer.disconnect());
  }

  protected override _ReleaseResources(): void {
    this.#optionsFromData.release();
    super._ReleaseResources();
  }

  protected override _setOption(name: string, value: unknown, flags: OptionFlags): void {
    super._setOption(name, value, flags);
    if (name === 'labelledBy') this.#updateLabels();
  }

  protected override _AfterSetOption(name: string, flags: OptionFlags): void {
    super._AfterSetOption(name, flags);
    switch (name) {
      case 'disabled':
        this.#showChoices();
        break;
      case 'readOnly':
        // Switches the role, the tab stop and the labels of the set. The rows need the separate
        // call below.
        this.#updateReadonly();
        this.#showChoices();
        break;
      case 'options':
        this.#optionsFromData.follow(this.option('options'));
        break;
      case 'optionsKeys':
      case 'optionRenderer':
        // The data provider is still the same, so its rows are only rendered again.
        this.#optionsFromData.render();
        break;
    }
  }

  #handleChoice(event: Event): void {
    // Filters the choices instead of tracking clicks, so the values are in the order of the
    // choices.
    const checkedChoices = this.#choices.filter(({ input }) => input.checked);
    // Has to be set before the base class handles the event, since `_GetDisplayValue` returns it.
    this.#displayValue = this._ToValue(checkedChoices.map(({ value }) => value));
    this.#showChoices();
    this._HandleChangeEvent(event);
  }

  #keepFocus(change: () => void): void {
    keepFocusAmong(this._getRootElement(), () => this.#choices, change);
  }

  #findSources(): readonly (OptionElement | HTMLInputElement)[] {
    if (this.host) return [...this.#wrapper.querySelectorAll('kx-option')];
    const inputs = this.element.querySelectorAll<HTMLInputElement>(`input[type="${this._GetInputType()}"]`);
    // Takes only inputs with the same name as the first one. For the names 'day', 'day' and
    // 'color', the third input isn't part of the set.
    return [...inputs].filter(({ name }) => name === inputs[0]?.name);
  }

  /** Creates choices for new options, and removes those whose option is gone. */
  #updateChoices(): void {
    // Choices that are kept are deleted from this map, so those left at the end have lost their
    // source. If the sources change from a, b to b, c, then b is reused, c gets a new choice and a
    // is removed.
    const choicesBySource = new Map(this.#choices.map((choice) => [choice.source, choice]));
    // The inputs share the element's id as their name, which is what lets the browser keep radio
    // buttons exclusive.
    const traits = { type: this._GetInputType(), name: this.element.id, tabIndex: this.#tabIndex };
    relocatingSlots(() => {
      this.#choices = this.#findSources().map((source) => {
        const choice = choicesBySource.get(source);
        // Comes before the check of `isPresent`, so that an option that was moved out of its row
        // is put back instead of getting a new row.
        if (choice instanceof OptionChoice) choice.place();
        if (choice?.isPresent) {
          choicesBySource.delete(source);
          return choice;
        }
        return source instanceof HTMLInputElement ? new InputChoice(source) : new OptionChoice(source, traits);
      });
      for (const removed of choicesBySource.values()) removed.remove();
    });
    const show = () => this.#showChoices();
    // One option can affect the others, for example through the separators, so its renderer draws
    // the whole set.
    for (const { source } of this.#choices) if (isOption(source)) source.customOptionRenderer = show;
    const isSingle = this._GetInputType() === 'checkbox' && this.#choices.length === 1;
    this._getRootElement().classList.toggle('kx-checkboxset-single', isSingle);
    show();
  }

  #showChoices(): void {
    const displayValue = this.#displayValue;
    const isReadonly = this.readOption('readOnly') === true;
    const isDisabled = this.readOption('disabled') === true;
    const isRow = this._getRootElement().classList.contains('kx-choice-direction-row');
    const chosen = this.#choices.filter(({ value }) => this._IsChosen(value, displayValue));
    for (const choice of this.#choices) {
      const isChosen = chosen.includes(choice);
      // For the choices mon, tue, wed and the value `['wed', 'mon']`, `chosen` is mon, wed. Only
      // mon gets a separator, as wed is the last chosen one.
      const needsSeparator = isReadonly && isRow && isChosen && choice !== chosen.at(-1);
      const separator = needsSeparator ? Translations.getTranslatedString('kx-converter.plural-separator') : '';
      choice.show({ isChosen, isDisabled, isReadonly, separator });
    }
    this.#noValue.textContent = this.readText('translations.readonlyNoValue');
    if (isReadonly && this._IsNothingChosen(displayValue)) this.#wrapper.append(this.#noValue);
    else this.#noValue.remove();
  }

  #updateReadonly(): void {
    const root = this._getRootElement();
    const isReadonly = this.readOption('readOnly') === true;
    root.classList.toggle('kx-read-only', isReadonly);
    // Null removes the attribute.
    root.role = isReadonly ? null : this._GetInputType() === 'radio' ? 'radiogroup' : 'group';
    // Without inputs, the text would be out of reach of the keyboard. Once the inputs are back,
    // the wrapper must not be a second tab stop.
    if (isReadonly) this.#wrapper.tabIndex = this.#tabIndex;
    else this.#wrapper.removeAttribute('tabindex');
    this.#updateLabels();
  }

  /** A read-only set is plain text, so it gets no labels for screen readers. */
  #updateLabels(): void {
    const root = this._getRootElement();
    const labels = this.readOption('readOnly') === true ? '' : this.readText('labelledBy');
    // Needs the previous ids as well as the new ones, so `#labelIds` is updated only after the
    // call.
    _labelledByUpdatedForSet.call(this, root.id, this.#labelIds, labels, [root]);
    this.#labelIds = labels;
  }
}
