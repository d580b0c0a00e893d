import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import type { Context } from '../scene/context.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { ColorAttributeGroupHandler } from './attributeGroupHandler.ts';
import type { ChildStyleClasses, StyleRecord } from './contract.ts';
import { readPath, writePath } from './optionPaths.ts';

const COLOR_RAMP = 'kx-plx-color-ramp';

/**
 * Values that probe elements inherit, and that style sheets never set. If a probe still has one of them, its class
 * doesn't set that property.
 */
const SENTINELS = {
  fontFamily: 'kx-plx-inherited',
  // Font sizes in "em" become 0 as well, so they count as not set.
  fontSize: '0px',
  color: 'rgb(254, 1, 253)',
  fontWeight: '1',
  fontStyle: 'oblique 13deg',
} as const;

/** Smaller font sizes, in pixels, count as not set. */
const FONT_SIZE_BUFFER = 1;

const recordsOf = (records: StyleRecord | readonly StyleRecord[]): readonly StyleRecord[] =>
  'path' in records ? [records] : records;

/** Returns the text style that an element's classes set. Properties that they don't set are missing. */
function readTextStyle(style: CSSStyleDeclaration): PlainRecord {
  const { fontFamily, fontSize, fontWeight, color, fontStyle } = style;
  return {
    ...(fontFamily !== SENTINELS.fontFamily && { fontFamily: fontFamily.replaceAll('"', "'") }),
    ...(Number.parseFloat(fontSize) >= FONT_SIZE_BUFFER && { fontSize }),
    ...(fontWeight !== SENTINELS.fontWeight && { fontWeight }),
    ...(color !== SENTINELS.color && { color }),
    ...(fontStyle !== SENTINELS.fontStyle && { fontStyle }),
  };
}

function readStyle(element: Element, className: string, property: string): unknown {
  if (className === COLOR_RAMP) {
    const colors = ColorAttributeGroupHandler.__processAttrDiv(element);
    // Without a theme, the component uses its own colors.
    return colors.length > 0 ? colors : undefined;
  }
  const style = getComputedStyle(element);
  if (property === StyleProcessor.TEXT) return readTextStyle(style);
  // Classes that don't set a duration have 0.
  if (property === StyleProcessor.ANIMATION_DURATION)
    return CSSStyle.getTimeMilliseconds(style.animationDuration) || undefined;
  const value = style.getPropertyValue(property).trim();
  return value === '' || Object.values<string>(SENTINELS).includes(value) ? undefined : value;
}

function fillOption(options: PlainRecord, path: string, value: unknown): void {
  const current = readPath(options, path);
  if (current === undefined || current === null) writePath(options, path, value);
  else if (isPlainRecord(current) && isPlainRecord(value)) writePath(options, path, { ...value, ...current });
}

/** Fills options that the application doesn't set with values from style sheets, and caches these values. */
export class StyleProcessor {
  /** `StyleRecord.property` for the font and color of text, as one record. */
  static readonly TEXT = 'CSS_TEXT_PROPERTIES';
  /** `StyleRecord.property` for `animation-duration`, in milliseconds. */
  static readonly ANIMATION_DURATION = 'ANIM_DUR';

  readonly #cache = new Map<string, Map<string, unknown>>();
  /** Text size, font and color of the page when the cached values were read. */
  #lastTextStyle: string | undefined;

  /** `styleClasses` are the element's own classes. Style rules for its parts may depend on them. */
  processStyles(
    element: HTMLElement,
    options: PlainRecord,
    styleClasses: readonly string[],
    childStyleClasses: ChildStyleClasses,
  ): void {
    const recordsByClass = Object.entries(childStyleClasses).map(
      ([name, records]) => [name, recordsOf(records)] as const,
    );
    if (recordsByClass.length === 0) return;
    if (element.dataset.noStyleCache) this.#cache.clear();
    this.#read(element, styleClasses, recordsByClass);
    for (const [className, records] of recordsByClass) {
      for (const { path, property } of records) {
        const value = this.#cache.get(className)?.get(property);
        if (value !== undefined) fillOption(options, path, value);
      }
    }
  }

  /**
   * Passes the page's text style to the context, which draws and measures texts with it. If the style has changed since
   * the last call, for example because the user enlarged the text, clears the cached values and returns true.
   */
  updatePageStyle(element: HTMLElement, context: Context): boolean {
    const { letterSpacing, wordSpacing, fontVariantNumeric, fontSize, fontFamily, color } = getComputedStyle(element);
    const { fontSize: rootFontSize } = getComputedStyle(document.documentElement);
    Object.assign(context, { letterSpacing, wordSpacing, fontVariantNumeric, rootFontSize });
    // An element inside the drawing of another one must not change that drawing's font.
    if (context.getContainer() === element) {
      context.setDefaultFontFamily(fontFamily);
      context.setDefaultFontSize(fontSize);
    }
    const textStyle = [rootFontSize, fontSize, fontFamily, color].join('|');
    const isOutdated = this.#lastTextStyle !== undefined && this.#lastTextStyle !== textStyle;
    this.#lastTextStyle = textStyle;
    if (isOutdated) this.#cache.clear();
    return isOutdated;
  }

  /** Reads all missing values together, so that the browser calculates styles only once. */
  #read(
    element: HTMLElement,
    styleClasses: readonly string[],
    recordsByClass: readonly (readonly [string, readonly StyleRecord[]])[],
  ): void {
    const uncached = recordsByClass.filter(([name, records]) =>
      records.some(({ property }) => !this.#cache.get(name)?.has(property)),
    );
    if (uncached.length === 0) return;
    const outer = document.createElement('div');
    outer.className = styleClasses.join(' ');
    outer.style.display = 'none';
    const inner = document.createElement('div');
    Object.assign(inner.style, SENTINELS);
    const probes = uncached.map(([className, records]) => {
      const probe = document.createElement('div');
      probe.className = className;
      return { probe, className, records };
    });
    inner.append(...probes.map(({ probe }) => probe));
    outer.append(inner);
    element.append(outer);
    for (const { probe, className, records } of probes) {
      const values = this.#cache.get(className) ?? new Map<string, unknown>();
      for (const { property } of records) values.set(property, readStyle(probe, className, property));
      this.#cache.set(className, values);
    }
    outer.remove();
  }
}
