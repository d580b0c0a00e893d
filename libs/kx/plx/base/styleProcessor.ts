import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';
import type { Context } from '../scene/context.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { ColorAttributeGroupHandler } from './attributeGroupHandler.ts';
import type { ChildStyleClasses, StyleRecord } from './contract.ts';
import { readPath, writePath } from './optionPaths.ts';

const COLOR_RAMP = 'kx-plx-color-ramp';

/** What text inherits around the elements from which styles are read. No style sheet sets these values by itself. */
const SENTINELS = {
  fontFamily: 'kx-plx-inherited',
  // Sizes in "em" come out as nothing too.
  fontSize: '0px',
  color: 'rgb(254, 1, 253)',
  fontWeight: '1',
  fontStyle: 'oblique 13deg',
} as const;

const FONT_SIZE_BUFFER = 1;

const recordsOf = (records: StyleRecord | readonly StyleRecord[]): readonly StyleRecord[] =>
  'path' in records ? [records] : records;

/** The style of text that the classes of an element set; what they leave open is missing. */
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
    // A page without a theme leaves the component its own.
    return colors.length > 0 ? colors : undefined;
  }
  const style = getComputedStyle(element);
  if (property === StyleProcessor.TEXT) return readTextStyle(style);
  // Classes that say nothing of it have 0.
  if (property === StyleProcessor.ANIMATION_DURATION)
    return CSSStyle.getTimeMilliseconds(style.animationDuration) || undefined;
  const value = style.getPropertyValue(property).trim();
  return value === '' || Object.values<string>(SENTINELS).includes(value) ? undefined : value;
}

function fill(options: PlainRecord, path: string, value: unknown): void {
  const current = readPath(options, path);
  if (current === undefined || current === null) writePath(options, path, value);
  else if (isPlainRecord(current) && isPlainRecord(value)) writePath(options, path, { ...value, ...current });
}

/** Fills the options that a page leaves open from the style sheets of the app, and remembers what it has read. */
export class StyleProcessor {
  /** For a `StyleRecord`: font and colour of text as one record. */
  static readonly TEXT = 'CSS_TEXT_PROPERTIES';
  /** `animation-duration` in milliseconds. */
  static readonly ANIMATION_DURATION = 'ANIM_DUR';

  readonly #known = new Map<string, Map<string, unknown>>();
  /** How the page looked when that was read. */
  #look: string | undefined;

  /** `styleClasses` are those of the element; rules for its parts may depend on them. */
  processStyles(
    element: HTMLElement,
    options: PlainRecord,
    styleClasses: readonly string[],
    childStyleClasses: ChildStyleClasses,
  ): void {
    const wanted = Object.entries(childStyleClasses).map(([name, records]) => [name, recordsOf(records)] as const);
    if (wanted.length === 0) return;
    if (element.dataset.noStyleCache) this.#known.clear();
    this.#read(element, styleClasses, wanted);
    for (const [className, records] of wanted) {
      for (const { path, property } of records) {
        const value = this.#known.get(className)?.get(property);
        if (value !== undefined) fill(options, path, value);
      }
    }
  }

  /**
   * Tells the context by what its texts are drawn and measured. A user can enlarge the text of a page, or choose other colours for it: then all
   * that was read before is forgotten, and the result is true.
   */
  followPage(element: HTMLElement, context: Context): boolean {
    const { letterSpacing, wordSpacing, fontVariantNumeric, fontSize, fontFamily, color } = getComputedStyle(element);
    const { fontSize: rootFontSize } = getComputedStyle(document.documentElement);
    Object.assign(context, { letterSpacing, wordSpacing, fontVariantNumeric, rootFontSize });
    // Not for one that stands in the drawing of another element.
    if (context.getContainer() === element) {
      context.setDefaultFontFamily(fontFamily);
      context.setDefaultFontSize(fontSize);
    }
    const look = [rootFontSize, fontSize, fontFamily, color].join('|');
    const isOutdated = this.#look !== undefined && this.#look !== look;
    this.#look = look;
    if (isOutdated) this.#known.clear();
    return isOutdated;
  }

  /** All in one go, so that the page is styled once. */
  #read(
    element: HTMLElement,
    styleClasses: readonly string[],
    wanted: readonly (readonly [string, readonly StyleRecord[]])[],
  ): void {
    const missing = wanted.filter(([name, records]) =>
      records.some(({ property }) => !this.#known.get(name)?.has(property)),
    );
    if (missing.length === 0) return;
    const outer = document.createElement('div');
    outer.className = styleClasses.join(' ');
    outer.style.display = 'none';
    const inner = document.createElement('div');
    Object.assign(inner.style, SENTINELS);
    const probes = missing.map(([className, records]) => {
      const probe = document.createElement('div');
      probe.className = className;
      return { probe, className, records };
    });
    inner.append(...probes.map(({ probe }) => probe));
    outer.append(inner);
    element.append(outer);
    for (const { probe, className, records } of probes) {
      const known = this.#known.get(className) ?? new Map<string, unknown>();
      for (const { property } of records) known.set(property, readStyle(probe, className, property));
      this.#known.set(className, known);
    }
    outer.remove();
  }
}
