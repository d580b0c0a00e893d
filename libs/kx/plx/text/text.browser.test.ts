/*
 * Checks in a real browser that the calculated boxes of texts agree with what is drawn, since
 * layouts rely on the calculation alone. The first groups compare widths and positions with the
 * browser's own measurements. The later ones cover attributes, icons, fitting, wrapping,
 * backgrounds and the choice of a font size. All tests share one drawing, whose stage is destroyed
 * after each test, and texts that the browser has to measure must be put on that stage first.
 */
import { afterEach, describe, expect, it } from 'vitest';
import {
  Agent,
  BackgroundMultilineText,
  BackgroundOutputText,
  Container,
  CSSStyle,
  Matrix,
  MultilineText,
  OutputText,
  Point,
  Rectangle,
  type TextNode,
  TextUtils,
} from '../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../testing/drawing.testing.ts';

const drawing = useDrawing(400, 300);

afterEach(() => {
  drawing.context.getStage().destroy();
  // The Safari test replaces the browser info, which would otherwise change how later tests align
  // texts to the bottom.
  Agent.setAgentInfo(undefined);
});

/**
 * Returns the text with its own type, so that creating and adding it fits in one expression. The
 * browser can only measure elements that are part of the rendered page.
 */
const onStage = <Node extends TextNode>(text: Node): Node => {
  drawing.context.getStage().addChild(text);
  return text;
};
const widthOf = (text: string, style?: CSSStyle) => TextUtils.getTextStringWidth(drawing.context, text, style);
/** Returns the box measured by the browser. */
const drawnBox = (text: TextNode) => {
  const element = text.getElem();
  // Also narrows the type, as `getBBox` exists only on graphics elements.
  if (!(element instanceof SVGGraphicsElement)) throw new Error('Nothing is drawn');
  const { x, y, width, height } = element.getBBox();
  return new Rectangle(x, y, width, height);
};
/**
 * An attribute that isn't written gives null, which is how the tests recognize omitted defaults.
 */
const attributesOf = (text: TextNode, ...names: string[]) => names.map((name) => text.getElem().getAttribute(name));

describe('the calculated width of a text', () => {
  // Each case has a string, the style of the text and, optionally, styles of the page around it.
  // They cover what makes a width more than the sum of its letters: kerning, collapsed spaces,
  // joined Arabic letters, an emoji made of several code points, a font from a CSS variable,
  // spacing and fractions.
  it.each<[string, string, string?]>([
    ['Waterworks AV To', ''],
    ['Waterworks  AV \n To', 'font-family: serif; font-size: 20px'],
    ['Revenue 1/2 1st', 'font-weight: bold; font-style: italic'],
    ['شركة المياه العربية', 'font-size: 1.5em'],
    ['👩‍👩‍👧 at home', 'font-family: var(--wanted)'],
    ['Spaced out', '', 'letter-spacing: 3px; word-spacing: 5px'],
    ['Half 1/2 1st', 'font-family: "Nimbus Sans"', 'font-variant-numeric: diagonal-fractions ordinal'],
  ])('matches the drawing for %j with "%s"', (string, css, page = '') => {
    drawing.host.style.cssText += `; --wanted: monospace; ${page}`;
    const { letterSpacing, wordSpacing, fontVariantNumeric } = getComputedStyle(drawing.host);
    // The calculation reads these values from the context, so it has to get the ones that the
    // browser has just computed for the page.
    Object.assign(drawing.context, { letterSpacing, wordSpacing, fontVariantNumeric });
    const text = onStage(new OutputText(drawing.context, string));
    text.setCSSStyle(new CSSStyle(css));
    const { w, h, y } = text.getDimensions();
    const element = text.getElem();
    // With 0 digits, `toBeCloseTo` allows a difference of less than half a pixel. If the element
    // isn't an SVG text, the value is false and the check fails.
    expect(element instanceof SVGTextElement && element.getComputedTextLength()).toBeCloseTo(w, 0);
    expect([y, h]).toEqual([0, TextUtils.getTextStringHeight(drawing.context, text.getCSSStyle())]);
  });

  it('depends on the font size', () => {
    const width = widthOf('MMM');
    drawing.context.setDefaultFontSize('24px');
    // The default size is 12px, so 24px doubles the width. This also shows that a width measured
    // before the change isn't used again.
    expect(widthOf('MMM')).toBeCloseTo(2 * width, 0);
    expect(widthOf('')).toBe(0);
  });
});

describe('the calculated position of a text', () => {
  // Combines 3 horizontal alignments, 5 vertical ones and 2 directions into 30 cases.
  const alignments = (['left', 'center', 'right'] as const).flatMap((horizontal) =>
    (['top', 'middle', 'central', 'bottom', 'auto'] as const).flatMap((vertical) =>
      (['ltr', 'rtl'] as const).map((direction) => [horizontal, vertical, direction] as const),
    ),
  );

  it.each(alignments)('matches the drawing for %s, %s, %s', (horizontal, vertical, direction) => {
    // The browser takes the direction from the page and the calculation from the context, so both
    // must be set alike.
    drawing.host.dir = direction;
    drawing.context.setReadingDirection(direction);
    // In each direction, one of the two strings runs against that of the page, and "left" must
    // still mean its left edge.
    for (const string of ['Revenue', 'شركة']) {
      const text = onStage(new OutputText(drawing.context, string, 100, 50));
      text.setHorizAlignment(horizontal);
      text.setVertAlignment(vertical);
      const [box, drawn] = [text.getDimensions(), drawnBox(text)];
      expect(Math.abs(box.x - drawn.x)).toBeLessThan(1.5);
      expect(Math.abs(box.y - drawn.y)).toBeLessThan(2);
    }
  });

  it('matches the drawing in Safari, without "text-after-edge"', () => {
    // Only the reported browser changes, so the test also works elsewhere. It has to be set before
    // the alignment, which decides then how to write the baseline.
    Agent.setAgentInfo({ os: 'ios', browser: 'safari', browserVersion: 17, engine: 'webkit' });
    const text = onStage(new OutputText(drawing.context, 'Revenue', 10, 50));
    text.alignBottom();
    // The offset that replaces the baseline depends on the font, so y must be written again when
    // the size changes after the alignment.
    text.setFontSize(30);
    expect(attributesOf(text, 'dominant-baseline')).toEqual([null]);
    expect(drawnBox(text).y).toBeCloseTo(text.getDimensions().y, 0);
    text.alignTop();
    // Without the offset, the attribute is the plain y again.
    expect(attributesOf(text, 'dominant-baseline', 'y')).toEqual(['text-before-edge', '50']);
  });
});

describe('a line of text', () => {
  it('writes only attributes that differ from those of the drawing', () => {
    const text = onStage(new OutputText(drawing.context, '  Revenue ', 5, 6));
    const names = ['font-family', 'font-size', 'font-weight', 'font-style', 'fill'];
    text.setCSSStyle(new CSSStyle('font-size: 20px; font-weight: bold; font-style: italic; color: #ff0000'));
    expect(attributesOf(text, ...names)).toEqual([null, '20px', 'bold', 'italic', '#ff0000']);
    // Family, size and weight now equal the defaults of the drawing, so their attributes
    // disappear. Font style and color are missing from this style, so they keep their earlier
    // values.
    text.setCSSStyle(
      new CSSStyle(`font-family: ${drawing.context.getDefaultFontFamily()}; font-size: 12px; font-weight: 400`),
    );
    expect(attributesOf(text, ...names)).toEqual([null, null, null, 'italic', '#ff0000']);
    expect(text.getTextString()).toBe('Revenue');
  });

  it('is hidden from screen readers by default', () => {
    const text = onStage(new OutputText(drawing.context, 'Revenue'));
    expect(attributesOf(text, 'aria-hidden')).toEqual(['true']);
    // The attribute is read right after this call, so the change must not be deferred.
    text.setAriaProperty('hidden', undefined);
    expect(attributesOf(text, 'aria-hidden')).toEqual([null]);
  });

  it('can be an icon around a given center', () => {
    // This matrix mirrors the icon horizontally. The center must be applied outside the mirroring,
    // or the icon would end up at -50 instead of 50.
    const style = { character: '★', transform: new Matrix(-1, 0, 0, 1) };
    const icon = onStage(OutputText.createIcon(drawing.context, { style, size: 20, pos: new Point(50, 40) }));
    expect(icon.getElem().getAttribute('transform')).toBe('matrix(-1,0,0,1,50,40)');
    expect(getComputedStyle(icon.getElem()).fontSize).toBe('20px');
  });
});

describe('fitText', () => {
  const kinds = { OutputText, BackgroundOutputText, MultilineText, BackgroundMultilineText };

  it.each(Object.entries(kinds))('shows all of a %s, or its start, or removes it', (_name, Text) => {
    const [whole, group] = ['Steamship company', new Container(drawing.context)];
    const text = new Text(drawing.context, whole);
    const { w, h } = text.getDimensions();
    // The limits are inclusive: a box of exactly the text's own size shows all of it.
    expect(TextUtils.fitText(text, w, h, group)).toBe(true);
    expect([text.isTruncated(), text.getUntruncatedTextString()]).toEqual([false, undefined]);

    expect(TextUtils.fitText(text, w - 5, h, group)).toBe(true);
    // How many letters make way for "…" depends on the font, so the pattern accepts several
    // lengths.
    expect(text.getElem().textContent).toMatch(/^Steamship comp?a?n?…$/);
    expect(text.getDimensions().w).toBeLessThanOrEqual(w - 5);
    expect([text.isTruncated(), text.getUntruncatedTextString()]).toEqual([true, whole]);
    expect(text.getParent()).toBe(group);

    text.setTextString(whole);
    // A single line with a background is shown even if it is too high.
    const ignoresHeight = text.hasBackground() && !text.isMultiline();
    // The boxes are one pixel too low, too narrow for a character with "…", and without any width.
    // Where height is ignored, the narrow box takes the place of the low one.
    for (const [width, height] of [ignoresHeight ? [5, h] : [w, h - 1], [5, h], [0, h]] as const) {
      // The previous round ended with the text removed from its parent.
      group.addChild(text);
      // With true as the last argument, a text that doesn't fit keeps its parent. Without it, the
      // next call removes the text. Either way, the whole string is back afterwards, not a
      // shortened or empty one.
      expect(TextUtils.fitText(text, width, height, group, 1, true)).toBe(false);
      expect(text.getParent()).toBe(group);
      expect(TextUtils.fitText(text, width, height, group)).toBe(false);
      expect([text.getParent(), text.getTextString(), text.getElem().textContent]).toEqual([undefined, whole, whole]);
    }
  });
});

describe('a multiline text', () => {
  const words = 'Steam ship water works';
  // The width has room for "Steam ship" or "water works" but not for a third word, so the four
  // words take two lines. The default limit of 9 lines is never reached.
  const createWrapped = (Text: typeof MultilineText | typeof BackgroundMultilineText = MultilineText, maxLines = 9) => {
    const text = new Text(drawing.context, words, 100, 50);
    text.setMaxLines(maxLines);
    TextUtils.fitText(text, widthOf('Steam ship') + 8, 200, drawing.context.getStage());
    return text;
  };
  const linesOf = (text: MultilineText | BackgroundMultilineText) =>
    text.getTextLines().map((line) => [line.getTextString(), line.getY()]);

  it('breaks between words, and is aligned around its y', () => {
    const text = createWrapped();
    const h = text.getLineHeight();
    const linesFrom = (first: number) => [
      ['Steam ship', first],
      ['water works', first + h],
    ];
    expect(linesOf(text)).toEqual(linesFrom(50));
    text.alignMiddle();
    // With two lines, one line height lies between their positions, and "middle" moves the first
    // one up by half of it.
    expect(linesOf(text)).toEqual(linesFrom(50 - h / 2));
    text.alignBottom();
    expect(linesOf(text.setY(80))).toEqual(linesFrom(80 - h));
    const { y, w, h: height } = text.getDimensions();
    // The last line stands on y = 80, so the box starts two line heights above it. That's one more
    // than the first line's own y, which marks its bottom edge here.
    expect([y, height, w]).toEqual([80 - 2 * h, 2 * h, Math.max(widthOf('Steam ship'), widthOf('water works'))]);
    text.setWrapEnabled(false);
    expect(linesOf(text)).toHaveLength(1);
  });

  it('shows at most the maximum number of lines, and returns the whole text', () => {
    const text = createWrapped(MultilineText, 1);
    // The height would allow a second line, so only the maximum number of lines cuts the text.
    // Whether the "p" stays depends on the width of "…".
    expect(linesOf(text)[0]?.[0]).toMatch(/^Steam ship?…$/);
    expect(text.getUntruncatedTextString()).toBe(words);
    text.setMaxLines(9);
    // The limit is raised first, so that the width alone causes the failure: "Steam" is wider than
    // "Stea" and must not be cut.
    expect(text.wrapText(widthOf('Stea'), 200, 1, true)).toBe(false);
    expect(linesOf(text)).toEqual([[words, 50]]);
  });

  it('can keep the line breaks of its string', () => {
    const text = new MultilineText(drawing.context, 'Steam  ship\n\nwater works', 0, 0, undefined, true);
    // The double space becomes one and the empty line is left out, so only breaks between words
    // survive.
    expect(linesOf(text).map(([line]) => line)).toEqual(['Steam ship', 'water works']);
  });

  it('has a background behind all lines', () => {
    const text = createWrapped(BackgroundMultilineText);
    text.setCSSStyle(new CSSStyle('background-color: #000000; border-radius: 4px'));
    // SVG paints children in order, so the background has to be the first one to lie behind the
    // lines.
    const [background] = text.getElem().children;
    const box = () => ['x', 'y', 'width', 'height'].map((name) => Number(background?.getAttribute(name)));
    const { x, y, w, h } = text.getDimensions();
    expect(box()).toEqual([x, y, w, h]);
    // The style has no color, so the text turns white on black. Checking the second line shows
    // that this reaches more than the first.
    expect(text.getTextLines()[1]?.getElem().getAttribute('fill')).toBe('#ffffff');
    text.setTextString('Steam');
    expect(box()[2]).toBeLessThan(w);
  });
});

it('finds the largest font size with which a text fits', () => {
  const size = (w: number, h: number) =>
    TextUtils.getOptimalFontSize(drawing.context, 'Revenue', undefined, new Rectangle(0, 0, w, h));
  // A box that is too small still gets 8px, and a huge one no more than 50px.
  expect([size(5, 5), size(Number.MAX_VALUE, 1000)]).toEqual(['8px', '50px']);
  const style = new CSSStyle(`font-size: ${size(100, 1000)}`);
  expect(widthOf('Revenue', style)).toBeLessThanOrEqual(100);
  // One pixel more must be too wide, which proves that the size is the largest and not just one
  // that fits. The height of 1000 leaves the width as the only limit.
  style.setFontSize('font-size', `${Number.parseInt(size(100, 1000), 10) + 1}px`);
  expect(widthOf('Revenue', style)).toBeGreaterThan(100);
});
