/*
 * Turns the fields of a record into what the card shows: lines, footers, a name, icons and a
 * gauge. The look is chosen once in the constructor, while the getters read the current properties
 * whenever they're evaluated. `lines` and `footers` both rely on `#buildLine`, which leaves out
 * fields without a value. Taps don't change the selection here: they go to the host as events, and
 * the host sets `selected`.
 */
import type { ViewModelContext } from 'kxs/kxcomposite';
import { unwrap } from 'kxs/kxobservable';
import { say } from '../../../i18n/recordCard.ts';
import type { FilledField, LayoutField } from '../../../layout/layoutField.ts';
import { getBackgroundStyleClass } from '../../../shell/backgroundMapping.ts';
import { consumeTap, emitEvent } from '../shared/elementEvents.ts';
import { gaugeTextOf, gaugeValueOf } from '../shared/gaugeConfig.ts';
import { getInitials } from '../shared/initials.ts';

type LineName = 'primary' | 'secondary' | 'tertiary' | 'quaternary' | `footer${1 | 2 | 3}`;

interface CardClasses {
  readonly container: string;
  classesOf(line: LineName): string;
}

/**
 * The empty string for the quaternary line matters to `aroundMe` below, which then adds no color
 * class either.
 */
const classesInSearch = (line: LineName) =>
  line === 'quaternary' ? '' : `ask-corvane-search-${line}-item kx-vkm-truncate`;

const pickerTheme: CardClasses = {
  container: 'selector-card-section',
  // For example, "footer1" gives "selector-card-footer1-item kx-vkm-truncate", and "secondary"
  // gives "selector-card-secondary-item kx-vkm-multi-truncate".
  classesOf: (line) => `selector-card-${line}-item kx-vkm-${line.startsWith('footer') ? '' : 'multi-'}truncate`,
};

const themes: ReadonlyMap<string | undefined, CardClasses> = new Map([
  ['askCorvane', { container: 'selector-card-section-ask-corvane', classesOf: classesInSearch }],
  [
    'aroundMe',
    {
      container: 'selector-card-section-around-me',
      classesOf: (line: LineName) => classesInSearch(line) && `${classesInSearch(line)} around-me-${line}-item-color`,
    },
  ],
]);

const findTheme = (name: string | undefined): CardClasses => themes.get(name) ?? pickerTheme;

type FieldName = `${LineName}Item` | 'primaryItemAlternative' | 'avatarItem' | 'widgetItem';

export interface SelectorCardProperties extends Partial<Record<FieldName, LayoutField | undefined>> {
  /** Name of an icon. */
  iconItem?: string | undefined;
  /** Object type that the icon represents. */
  objectName?: string | undefined;
  /** Name of that type for screen readers. Undefined if a heading already says it. */
  objectLabel?: string | undefined;
  itemKey?: FilledField | undefined;
  /** Whether there are records below this one. */
  groupItem?: boolean | undefined;
  mode: 'simple' | 'hierarchical';
  selected?: boolean | undefined;
  disableSelection: boolean;
  /** Default: the look of a picker. */
  cssTheme?: 'askCorvane' | 'aroundMe' | undefined;
  index?: number | undefined;
  componentId?: string | undefined;
}

/** Detail of "itemSelection" and "selectorItemAction". */
export interface SelectorCardDetail {
  readonly data: SelectorCardProperties;
}

interface Line {
  readonly classes: string;
  /** Either a text that is shown as it is, or a field that is shown according to its display type. */
  readonly text?: unknown;
  readonly field?: LayoutField;
}

/**
 * The lines are built again when one of their values changes. The search highlights matches by changing the elements of
 * the lines, which would otherwise keep the outdated text.
 */
export class SelectorCardViewModel {
  /**
   * Built once, so a later change of `cssTheme`, `index` or `mode` doesn't alter it.
   */
  readonly cardContainerStyle: string;
  readonly #classesOf: (line: LineName) => string;

  readonly getInitials = getInitials;
  readonly translate = say;
  readonly unwrap = unwrap;

  constructor(private readonly context: ViewModelContext<SelectorCardProperties>) {
    const { cssTheme, index, tertiaryItem, quaternaryItem, mode } = context.properties;
    const { container, classesOf } = findTheme(cssTheme);
    this.#classesOf = classesOf;
    // Conditions that fail leave false or undefined in the list, which the filter drops. The
    // fields are tested for presence, not for their value, so a tertiary field with an empty value
    // still adds "has-tertiary".
    this.cardContainerStyle = [
      container,
      cssTheme === 'aroundMe' && index === 0 && 'around-me-first-child',
      tertiaryItem && 'has-tertiary',
      quaternaryItem && 'has-quaternary',
      mode === 'hierarchical' && mode,
    ]
      .filter(Boolean)
      .join(' ');
    context.element.classList.add('kx-vkm-component');
  }

  get lines(): readonly Line[] {
    const { primaryItem, primaryItemAlternative } = this.context.properties;
    const classes = this.#classesOf('primary');
    // Both titles share the classes of the primary line. Unlike the lines below, a title stays
    // even if its value is empty.
    const titles = [primaryItem, primaryItemAlternative].flatMap((field) =>
      field ? [{ classes, text: unwrap(field.value) }] : [],
    );
    return [
      ...titles,
      ...this.#buildLine('secondary'),
      ...this.#buildLine('tertiary'),
      ...this.#buildLine('quaternary'),
    ];
  }

  get footers(): readonly Line[] {
    const first = this.#buildLine('footer1');
    // A footer gets a separator only if the one directly before it is shown. With 1 and 3 filled
    // but 2 empty, `second` is empty and 3 gets none.
    const second = this.#buildLine('footer2', first.length > 0);
    return [...first, ...second, ...this.#buildLine('footer3', second.length > 0)];
  }

  get name(): unknown {
    const { primaryItem, primaryItemAlternative } = this.context.properties;
    // An empty label counts as missing, so the alternative title can supply the name.
    return unwrap(primaryItem?.ariaLabel) || unwrap(primaryItemAlternative?.ariaLabel) || '';
  }

  get selectionIcon(): string {
    const { selected, mode } = this.context.properties;
    // Selection wins over the mode, so a selected card shows the check in a hierarchy too.
    if (selected) return 'check_circle_s';
    return mode === 'hierarchical' ? 'record' : '';
  }

  get gaugeText(): string {
    const { widgetItem } = this.context.properties;
    return widgetItem ? gaugeTextOf(widgetItem) : '';
  }

  get gaugeValue(): number {
    const { widgetItem } = this.context.properties;
    return widgetItem ? gaugeValueOf(widgetItem) : 0;
  }

  get iconBackground(): string {
    return getBackgroundStyleClass(this.context.properties.objectName ?? '');
  }

  itemClickAction(event: Event): void {
    this.#emit('itemSelection', event);
  }

  avatarClickAction(event: Event): void {
    this.#emit('selectorItemAction', event);
  }

  #buildLine(name: LineName, isSeparated = false): readonly Line[] {
    const field = this.context.properties[`${name}Item`];
    // Decides by the unwrapped value, so an empty text and a false boolean give no line. The empty
    // array lets callers spread the result and test its length.
    if (!field || !unwrap(field.value)) return [];
    const classes = this.#classesOf(name) + (isSeparated ? ' left-border-separator' : '');
    // A boolean gets here only if it's true, so its label says enough: a true "Customer" field is
    // shown as "Customer".
    return [field.type === 'boolean' ? { classes, text: field.label } : { classes, field }];
  }

  #emit(type: string, tap: Event): void {
    // Keeps the tap from also reaching click listeners around the card, such as one for the whole
    // row.
    consumeTap(tap);
    emitEvent<SelectorCardDetail>(this.context.element, type, { data: this.context.properties });
  }
}
