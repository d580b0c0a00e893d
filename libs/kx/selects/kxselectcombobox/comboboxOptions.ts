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
  /** Options to choose from. If unset, the `kx-option` and `kx-optgroup` elements inside the field are used. */
  options: anything<DataProvider | readonly unknown[]>(),
  /** Names of the row members that contain the properties of an option. */
  optionsKeys: record({ label: string, value: string, children: string, childKeys: object<OptionsKeys>() }),
  /** Id of an element in the page that contains the options. */
  list: string,
  /** Maximum number of rows to show from a data provider. 0 for all. */
  maximumResultCount: number.or(15),
  translations: record({ ...fieldTranslations, filterFurther: string, noMatchesFound: string }).or({}),
};

const comboboxProperties = {
  ...choiceProperties,
  /** Converts typed values. Values of options aren't converted. */
  converter,
  /** Minimum number of letters before options are suggested. */
  minLength: number.or(0),
  rawValue: string.readOnly().writeback(),
  virtualKeyboard: virtualKeyboard.or('auto'),
};

const selectProperties = {
  ...choiceProperties,
  /** By default, as many options as a user might scroll through. */
  maximumResultCount: number.or(100),
  /** If there are more options than this, the list has a search field. */
  minimumResultsForSearch: number.or(10),
  /** "native" uses the list of the phone or browser. */
  renderMode: oneOf('kestrix', 'native').orFrom(getRenderModeOfTheme),
  virtualKeyboard: virtualKeyboard.or('search'),
};

const singleValueProperties = {
  value: anything().writeback(),
  /** The value with its text, for applications that already have both. */
  valueOption: object<ValueOption>().writeback(),
};

const multipleValuesProperties = {
  /** A text with commas is split into several values. */
  value: either(list(anything()), string).as<readonly unknown[]>().writeback(),
  /** The values with their texts, for applications that already have both. */
  valueOptions: list(object<ValueOption>()).writeback(),
};

const elementDetails = {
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

export const kxComboboxOne = element(
  'kx-combobox-one',
  { ...comboboxProperties, ...singleValueProperties },
  elementDetails,
);
export const kxComboboxMany = element(
  'kx-combobox-many',
  { ...comboboxProperties, ...multipleValuesProperties, separator },
  elementDetails,
);
export const kxSelectOne = element('kx-select-one', { ...selectProperties, ...singleValueProperties }, elementDetails);
export const kxSelectMany = element(
  'kx-select-many',
  { ...selectProperties, ...multipleValuesProperties },
  elementDetails,
);

export type ComboboxOneOptions = ControlOptionsOf<typeof kxComboboxOne>;
export type ComboboxManyOptions = ControlOptionsOf<typeof kxComboboxMany>;
export type SelectOneOptions = ControlOptionsOf<typeof kxSelectOne>;
export type SelectManyOptions = ControlOptionsOf<typeof kxSelectMany>;

type SharedOptions = Pick<
  ComboboxOneOptions,
  'options' | 'optionsKeys' | 'list' | 'maximumResultCount' | 'virtualKeyboard'
>;

/** Options of all choice fields, with one or several values. */
export interface ChoiceOptions extends EditableValueOptions, SharedOptions {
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
