import { element } from '../../elements/element.ts';
import { anything, either, list, number, object, oneOf, record, string } from '../../elements/property.ts';
import {
  type ControlOptionsOf,
  type EditableValueOptions,
  fieldMethods,
  fieldProperties,
  fieldTranslations,
} from '../../inputs/editableValue/editableValueOptions.ts';
import { converter } from '../../inputs/text/textOptions.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import type { DataProvider } from '../../providers/contract.ts';
import type { OptionsKeys, ValueOption } from './optionItem.ts';

const getRenderModeOfTheme = () =>
  ThemeUtils.parseJSONFromFontFamily('kx-select-option-defaults')?.renderMode === 'native' ? 'native' : 'kestrix';

const virtualKeyboard = oneOf('auto', 'email', 'number', 'search', 'tel', 'text', 'url');

const choiceProperties = {
  ...fieldProperties,
  /** What to choose from. Without it, that is the `kx-option` and `kx-optgroup` elements inside. */
  options: anything<DataProvider | readonly unknown[]>(),
  /** The names under which the rows hold what an option needs. */
  optionsKeys: record({ label: string, value: string, children: string, childKeys: object<OptionsKeys>() }),
  /** The id of a list in the page that holds the options. */
  list: string,
  /** How many rows of a data provider are shown at once; 0 for all. */
  maximumResultCount: number.or(15),
  translations: record({ ...fieldTranslations, filterFurther: string, noMatchesFound: string }).or({}),
};

const comboboxProperties = {
  ...choiceProperties,
  /** For values that are typed. Those of options are taken as they are. */
  converter,
  /** From how many letters on the user gets suggestions. */
  minLength: number.or(0),
  rawValue: string.readOnly().writeback(),
  virtualKeyboard: virtualKeyboard.or('auto'),
};

const selectProperties = {
  ...choiceProperties,
  /** As many as somebody might scroll through. */
  maximumResultCount: number.or(100),
  /** More options than these can be searched. */
  minimumResultsForSearch: number.or(10),
  /** "native" asks for the list of the phone or browser. */
  renderMode: oneOf('kestrix', 'native').orFrom(getRenderModeOfTheme),
  virtualKeyboard: virtualKeyboard.or('search'),
};

const one = {
  value: anything().writeback(),
  /** The value with its text, for pages that have both at hand. */
  valueOption: object<ValueOption>().writeback(),
};

const many = {
  /** A text with commas stands for several values. */
  value: either(list(anything()), string).as<readonly unknown[]>().writeback(),
  /** The values with their texts, for pages that have both at hand. */
  valueOptions: list(object<ValueOption>()).writeback(),
};

const details = {
  methods: fieldMethods,
  events: ['kxAnimateStart', 'kxAnimateEnd'],
  extension: {
    _INNER_ELEM: 'input',
    _GLOBAL_TRANSFER_ATTRS: ['accesskey', 'aria-label', 'tabindex'],
    _TRACK_CHILDREN: 'nearestCustomElement',
  },
} as const;

/** Characters that end an entry while the user types or pastes, such as ",;". */
const separator = string;

export const kxComboboxOne = element('kx-combobox-one', { ...comboboxProperties, ...one }, details);
export const kxComboboxMany = element('kx-combobox-many', { ...comboboxProperties, ...many, separator }, details);
export const kxSelectOne = element('kx-select-one', { ...selectProperties, ...one }, details);
export const kxSelectMany = element('kx-select-many', { ...selectProperties, ...many }, details);

export type ComboboxOneOptions = ControlOptionsOf<typeof kxComboboxOne>;
export type ComboboxManyOptions = ControlOptionsOf<typeof kxComboboxMany>;
export type SelectOneOptions = ControlOptionsOf<typeof kxSelectOne>;
export type SelectManyOptions = ControlOptionsOf<typeof kxSelectMany>;

type Shared = Pick<ComboboxOneOptions, 'options' | 'optionsKeys' | 'list' | 'maximumResultCount' | 'virtualKeyboard'>;

/** What all choices have, whether they take one value or several. */
export interface ChoiceOptions extends EditableValueOptions, Shared {
  valueOption?: ValueOption | null;
  valueOptions?: readonly ValueOption[] | null;
}

export interface ComboboxOptions extends ChoiceOptions {
  minLength?: number | null;
  separator?: string | null;
}

export interface SelectOptions extends ChoiceOptions {
  minimumResultsForSearch?: number | null;
  renderMode?: 'kestrix' | 'native' | null;
}
