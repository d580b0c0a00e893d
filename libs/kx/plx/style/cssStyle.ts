/*
 * Keeps CSS properties in a map and normalizes them on the way in. Texts and objects pass through
 * `parseInlineStyle` to `setStyle`, which picks a reader by property name. A shorthand with one
 * value stays a single entry, and one with two to four values becomes an entry per side, so the
 * getters for margin and padding look at the side first and then at the shorthand. Merging copies
 * entries that are already normalized, and has to treat a shorthand and its sides as overlapping.
 * Every public method that changes the map also drops the cached key for text measurement.
 */
import type { CSSLinearGradient } from './cssGradient.ts';
import {
  AUTO_MARGIN,
  beginsWithNumber,
  readBorder,
  readColor,
  readRadius,
  readRepeat,
  type SidesShorthand,
  sideItems,
} from './cssShorthands.ts';
import { GradientParser } from './gradientParser.ts';
import { type Css, camelCase, hyphenated, readStyleText } from './styleText.ts';

type StyleValue = string | CSSLinearGradient;

/**
 * `getBorderWidth` searches the sides in this order, so the top comes first.
 */
const SIDES = ['top', 'right', 'bottom', 'left'] as const;
const CORNERS = ['top-left', 'top-right', 'bottom-right', 'bottom-left'] as const;
const TEXT_WIDTH_PROPERTIES = ['font-family', 'font-size', 'font-style', 'font-weight'] as const;

const namedFontSizes: ReadonlyMap<string, string> = new Map([
  ['xx-small', '9px'],
  ['x-small', '10px'],
  ['small', '13px'],
  ['medium', '16px'],
  ['large', '18px'],
  ['x-large', '24px'],
  ['xx-large', '32px'],
]);

/**
 * Names whose plain numbers get "px" in `applyStylesToElement`. The anchors matter: "max-width"
 * and "border-top-width" match, but "line-height" doesn't.
 */
const lengthProperties = /^(max-)?(width|height)$|^(font-size|margin|padding|border-.*(width|radius))/;

/**
 * Checks own keys only, so that a property called "toString" isn't taken for a shorthand.
 * "border-radius" isn't among them, since it is never split into corners here.
 */
const isSidesShorthand = (name: string): name is SidesShorthand => Object.hasOwn(sideItems, name);

/** Returns "border-top-width" for "border-width", and "padding-top" for "padding". */
const nameOfPart = (shorthand: string, side: string) =>
  shorthand.startsWith('border-') ? shorthand.replace('-', `-${side}-`) : `${shorthand}-${side}`;

/** Properties that a shorthand sets. */
const partsOf: ReadonlyMap<string, readonly string[]> = new Map([
  ...Object.keys(sideItems).map((name) => [name, SIDES.map((side) => nameOfPart(name, side))] as const),
  ['border-radius', CORNERS.map((corner) => nameOfPart('border-radius', corner))],
]);

/**
 * The reverse of `partsOf`: "padding-top" leads to "padding", and "border-top-left-radius" to
 * "border-radius". `mergeUnder` needs it to see that a side is already covered by a shorthand.
 */
const shorthandOf: ReadonlyMap<string, string> = new Map(
  [...partsOf].flatMap(([shorthand, parts]) => parts.map((part) => [part, shorthand] as const)),
);

/**
 * A style in the form that the drawing code needs: hyphenated property names, shorthands split into single properties,
 * and values instead of names for colors and sizes.
 */
export class CSSStyle {
  static readonly BACKGROUND = 'background';
  static readonly BACKGROUND_COLOR = 'background-color';
  static readonly BACKGROUND_IMAGE = 'background-image';
  static readonly BACKGROUND_REPEAT = 'background-repeat';
  static readonly BACKGROUND_POSITION = 'background-position';
  static readonly BORDER = 'border';
  static readonly BORDER_TOP = 'border-top';
  static readonly BORDER_BOTTOM = 'border-bottom';
  static readonly BORDER_LEFT = 'border-left';
  static readonly BORDER_RIGHT = 'border-right';
  static readonly BORDER_WIDTH = 'border-width';
  static readonly BORDER_TOP_WIDTH = 'border-top-width';
  static readonly BORDER_BOTTOM_WIDTH = 'border-bottom-width';
  static readonly BORDER_LEFT_WIDTH = 'border-left-width';
  static readonly BORDER_RIGHT_WIDTH = 'border-right-width';
  static readonly BORDER_COLOR = 'border-color';
  static readonly BORDER_TOP_COLOR = 'border-top-color';
  static readonly BORDER_BOTTOM_COLOR = 'border-bottom-color';
  static readonly BORDER_LEFT_COLOR = 'border-left-color';
  static readonly BORDER_RIGHT_COLOR = 'border-right-color';
  static readonly BORDER_STYLE = 'border-style';
  static readonly BORDER_RADIUS = 'border-radius';
  static readonly BORDER_TOP_LEFT_RADIUS = 'border-top-left-radius';
  static readonly BORDER_TOP_RIGHT_RADIUS = 'border-top-right-radius';
  static readonly BORDER_BOTTOM_RIGHT_RADIUS = 'border-bottom-right-radius';
  static readonly BORDER_BOTTOM_LEFT_RADIUS = 'border-bottom-left-radius';
  static readonly MARGIN = 'margin';
  static readonly MARGIN_TOP = 'margin-top';
  static readonly MARGIN_BOTTOM = 'margin-bottom';
  static readonly MARGIN_LEFT = 'margin-left';
  static readonly MARGIN_RIGHT = 'margin-right';
  static readonly PADDING = 'padding';
  static readonly PADDING_TOP = 'padding-top';
  static readonly PADDING_BOTTOM = 'padding-bottom';
  static readonly PADDING_LEFT = 'padding-left';
  static readonly PADDING_RIGHT = 'padding-right';
  static readonly COLOR = 'color';
  static readonly FONT_FAMILY = 'font-family';
  static readonly FONT_SIZE = 'font-size';
  static readonly FONT_STYLE = 'font-style';
  static readonly FONT_WEIGHT = 'font-weight';
  static readonly TEXT_DECORATION = 'text-decoration';
  static readonly TEXT_ALIGN = 'text-align';
  static readonly HEIGHT = 'height';
  static readonly WIDTH = 'width';
  static readonly MAX_WIDTH = 'max-width';
  static readonly WHITE_SPACE = 'white-space';

  static readonly NO_REPEAT = 'no-repeat';
  static readonly REPEAT = 'repeat';
  static readonly REPEAT_X = 'repeat-x';
  static readonly REPEAT_Y = 'repeat-y';
  static readonly AUTO = 'auto';
  static readonly AUTO_MARGIN = AUTO_MARGIN;
  static readonly DEFAULT_FONT_SIZE = '12px';
  /** Name of the theme, under which every component stores its defaults. */
  static readonly SKIN_MIREL = 'mirel';

  /**
   * Keeps insertion order, which `toString` shows. A shorthand and one of its sides can both be
   * present, for example after "padding: 7px; padding-left: 4px".
   */
  readonly #values = new Map<string, StyleValue>();
  /** Cached because it's needed for each text that is measured. Reset by each change. */
  #textMeasurementCode: string | undefined;

  constructor(style?: string | Css) {
    this.parseInlineStyle(style);
  }

  /** Merges styles in order. Later styles win. */
  static mergeStyles(styles: readonly (CSSStyle | undefined)[] | undefined): CSSStyle {
    // Starts from an empty style, so none of the given styles is changed. `merge` skips undefined
    // entries.
    const merged = new CSSStyle();
    for (const style of styles ?? []) merged.merge(style);
    return merged;
  }

  /** Returns the properties that determine the width of a text. */
  static getTextMeasurementProperties(): readonly string[] {
    return TEXT_WIDTH_PROPERTIES;
  }

  /** Returns the number at the start of a text, regardless of its unit, or 0. */
  static toNumber(text: string | undefined): number {
    return Number.parseFloat(text ?? '') || 0;
  }

  /**
   * Returns the values as they were written: unlike `parseInlineStyle`, it neither checks colors
   * nor splits shorthands. If a name occurs twice, the last value wins.
   */
  static cssStringToObject(text: string | undefined): Record<string, string> {
    return Object.fromEntries(readStyleText(text).map(([name, value]) => [camelCase(name), value]));
  }

  static cssStringToObjectProperty(name: string): string {
    return camelCase(name);
  }

  static applyCssObjectToElement(style: Css, { style: inline }: ElementCSSInlineStyle): void {
    for (const [name, value] of Object.entries(style)) {
      // Custom properties can't be assigned as fields of an inline style, so they need
      // `setProperty`. An empty value removes the property there.
      if (name.startsWith('--')) inline.setProperty(name, String(value ?? ''));
      else Reflect.set(inline, camelCase(name), value);
    }
  }

  /** Reads "250ms", "0.5s" and "250". Numbers are already milliseconds. */
  static getTimeMilliseconds(time: string | number): number;
  static getTimeMilliseconds(time: string | number | undefined): number | undefined;
  static getTimeMilliseconds(time: string | number | undefined): number | undefined {
    // Passes numbers and undefined through unchanged.
    if (typeof time !== 'string') return time;
    // "0.5s" has a digit before the "s" and gives 0.5 * 1000 = 500. "250ms" has an "m" there, so
    // its leading whole number 250 is used. Text without a number gives 0.
    return /\ds\s*$/.test(time) ? Number.parseFloat(time) * 1000 : Number.parseInt(time, 10) || 0;
  }

  /**
   * Adds to the properties that are already set. Declarations are applied in order, so a later one
   * can override an earlier one, including the sides of a shorthand.
   */
  parseInlineStyle(style: string | Css | undefined): void {
    if (typeof style === 'string') {
      for (const [name, value] of readStyleText(style)) this.setStyle(name, value);
    } else {
      for (const [name, value] of Object.entries(style ?? {})) this.setStyle(hyphenated(name), value);
    }
  }

  /** Removes the property if there is no value. Invalid colors have no effect. */
  setStyle(name: string, value?: string | number | CSSLinearGradient | null): this {
    // Also covers the private methods below, which change the map but run only from here and don't
    // reset the key themselves.
    this.#textMeasurementCode = undefined;
    // Removes exactly this name: removing "padding" leaves "padding-top" in place. The number 0 is
    // a value and is kept.
    if (value === undefined || value === null) this.#values.delete(name);
    else if (typeof value === 'object') this.#values.set(name, value);
    else this.#parseAndSet(name, String(value));
    return this;
  }

  /**
   * Parsing stores a gradient object only under this name, so the type for other names is plain
   * text.
   */
  getStyle(name: 'background-image'): string | CSSLinearGradient | undefined;
  getStyle(name: string): string | undefined;
  getStyle(name: string): StyleValue | undefined {
    // Doesn't connect shorthands with their sides. After "padding: 1px 2px" on an empty style,
    // "padding" gives undefined and "padding-left" gives "2px".
    return this.#values.get(name);
  }

  /** If the size can't be read, uses the default size of the drawing. */
  setFontSize(name: string, size: string, context?: { getDefaultFontSize(): string }): void {
    this.#textMeasurementCode = undefined;
    const text = size.trim();
    // "large" becomes "18px", and "1.2em" stays as it is. "huge" is neither a known name nor a
    // number, so it falls through to the default.
    const named = namedFontSizes.get(text) ?? (beginsWithNumber(text) ? text : undefined);
    this.#values.set(name, named ?? context?.getDefaultFontSize() ?? CSSStyle.DEFAULT_FONT_SIZE);
  }

  getFontSize(): string | undefined {
    return this.getStyle(CSSStyle.FONT_SIZE);
  }

  getWidth(): string | undefined {
    return this.getStyle(CSSStyle.WIDTH);
  }

  getHeight(): string | undefined {
    return this.getStyle(CSSStyle.HEIGHT);
  }

  getMaxWidth(): string | undefined {
    return this.getStyle(CSSStyle.MAX_WIDTH);
  }

  /**
   * Returns one number for the whole border: the first text that isn't empty, from the shorthand
   * and then from the sides. "border-top: thin solid" alone gives 2. The text "0" counts as found.
   */
  getBorderWidth(): number {
    const names = ['border-width', ...(partsOf.get('border-width') ?? [])];
    return CSSStyle.toNumber(names.map((name) => this.getStyle(name)).find(Boolean));
  }

  getBorderRadius(): number {
    // Reads only the first number, so "4px 2px" gives 4.
    return CSSStyle.toNumber(this.getStyle(CSSStyle.BORDER_RADIUS));
  }

  /** Returns the margin of one side, for example `getMargin('margin-top')`. */
  getMargin(side: string): number {
    // A side set to "0" still wins over the shorthand, because "0" is a text that isn't empty.
    return CSSStyle.toNumber(this.getStyle(side) || this.getStyle(CSSStyle.MARGIN));
  }

  getPadding(side: string): number {
    return CSSStyle.toNumber(this.getStyle(side) || this.getStyle(CSSStyle.PADDING));
  }

  /**
   * Changes to the properties of the clone don't affect this style, but both share the same
   * gradient object, if there is one.
   */
  clone(): CSSStyle {
    return new CSSStyle().merge(this);
  }

  /** Copies all properties of the other style. Its "padding" also replaces the "padding-top" of this style. */
  merge(other: CSSStyle | undefined): this {
    if (!other) return this;
    this.#textMeasurementCode = undefined;
    // Has to finish before the copying starts. The other style may list "padding-left" before
    // "padding", and a single loop would then delete the left value that it had just copied.
    for (const name of other.#values.keys()) this.#deleteParts(name);
    for (const [name, value] of other.#values) this.#values.set(name, value);
    return this;
  }

  /** Copies the properties that only the other style has. */
  mergeUnder(other: CSSStyle | undefined): this {
    if (!other) return this;
    this.#textMeasurementCode = undefined;
    // Collected before the loop, because the loop adds names. Otherwise a "padding" copied from
    // the other style would block the other style's own "padding-left". Empty values count as
    // missing and get filled.
    const ownNames = new Set([...this.#values].flatMap(([name, value]) => (value ? [name] : [])));
    for (const [name, value] of other.#values) {
      // An own "padding" keeps out the other style's "padding-top". In the reverse case both are
      // kept, and `getPadding` prefers the own side.
      if (!ownNames.has(name) && !ownNames.has(shorthandOf.get(name) ?? '')) this.#values.set(name, value);
    }
    return this;
  }

  isEmpty(): boolean {
    return this.#values.size === 0;
  }

  hasBackgroundStyles(): boolean {
    // Looks at these four names only, so a border that is stored per side, or a background image,
    // doesn't count.
    return ['border-color', 'border-width', 'border-radius', 'background-color'].some((name) => this.getStyle(name));
  }

  /** Returns a key that is the same for all styles in which every text has the same width. */
  hashCodeForTextMeasurement(): string {
    // Computed on the first call after a change. A style without font properties has the key "",
    // which is cached as well, since `??=` replaces only null and undefined.
    this.#textMeasurementCode ??= TEXT_WIDTH_PROPERTIES.map((name) => this.getStyle(name) ?? '').join('');
    return this.#textMeasurementCode;
  }

  applyStylesToElement({ style }: ElementCSSInlineStyle): void {
    for (const [name, value] of this.#values) {
      // Numbers without a unit are pixels here, but the browser needs the unit.
      const isLength = lengthProperties.test(name) && /^-?[\d.]+$/.test(String(value));
      // "2" becomes "2px" for a border width, while "1.2em" and "4px 2px" don't match the number
      // pattern and stay. A gradient is written through its `toString`, which converts its angle
      // to the CSS one.
      style.setProperty(name, `${value}${isLength ? 'px' : ''}`);
    }
  }

  toString(): string {
    return [...this.#values].map(([name, value]) => `${name}:${value}; `).join('');
  }

  /**
   * The order of the checks matters: "border-color" can list several colors, so it is caught as a
   * shorthand before the test for single colors. A background image that isn't read as a gradient
   * is stored as text.
   */
  #parseAndSet(name: string, value: string): void {
    if (isSidesShorthand(name)) this.#setSides(name, sideItems[name](value));
    else if (name === 'border') this.#setBorder(value);
    else if (/^border-(top|right|bottom|left)$/.test(name)) this.#setBorderSide(name, value);
    else if (/^(border-\w+-|background-)?color$/.test(name)) {
      const color = readColor(value);
      // Keeps the earlier value if the new one isn't a color, so "color: blue; color: inherit"
      // stays blue.
      if (color !== undefined) this.#values.set(name, color);
    } else if (name === 'border-radius') {
      // Corners that were set earlier would otherwise remain next to the new radius.
      this.#deleteParts(name);
      this.#values.set(name, readRadius(value));
    } else if (name === 'font-size') this.setFontSize(name, value);
    else if (name === 'background-image') this.#values.set(name, GradientParser.parseCSSGradient(value) ?? value);
    else this.#values.set(name, name === 'background-repeat' ? readRepeat(value) : value);
  }

  #deleteParts(shorthand: string): void {
    for (const part of partsOf.get(shorthand) ?? []) this.#values.delete(part);
  }

  #setSides(shorthand: SidesShorthand, items: readonly string[]): void {
    // Each missing value is taken from one before it, as in CSS: "1px 2px 3px" gives top 1, right
    // 2, bottom 3 and left 2.
    const [top, right = top, bottom = top, left = right] = items;
    // An empty list, such as from an incomplete color, or more than four items leave the style
    // unchanged.
    if (top === undefined || items.length > 4) return;
    if (items.length === 1) {
      // One value applies to all sides, so sides that were set earlier must not override it.
      this.#deleteParts(shorthand);
      this.#values.set(shorthand, top);
      return;
    }
    // An earlier entry for the shorthand itself isn't deleted. `getMargin` and `getPadding` no
    // longer reach it, since all four sides now have values.
    for (const [side, item] of Object.entries({ top, right, bottom, left })) {
      this.#values.set(nameOfPart(shorthand, side), item ?? top);
    }
  }

  #setBorder(value: string): void {
    const { width, color } = readBorder(value);
    // Passing a single item makes the border replace widths set per side. "none" gives only the
    // width "0", so a color set earlier remains.
    if (width !== undefined) this.#setSides('border-width', [width]);
    if (color !== undefined) this.#setSides('border-color', [color]);
  }

  #setBorderSide(name: string, value: string): void {
    // For "border-top" with "thin solid rgb(1, 2, 3)", this sets "border-top-width" to "2" and
    // "border-top-color" to "rgb(1,2,3)". A width or color that isn't given keeps its earlier
    // value.
    const { width, color } = readBorder(value);
    if (width !== undefined) this.#values.set(`${name}-width`, width);
    if (color !== undefined) this.#values.set(`${name}-color`, color);
  }
}
