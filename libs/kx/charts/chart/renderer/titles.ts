/*
 * Draws the title, subtitle, separator and footnote of a chart, and shrinks the given space by the
 * room they take. The title goes first and cuts from the top, then the footnote cuts from the
 * bottom, and what remains is for the rest of the chart. Texts that are to be aligned with the
 * plot area can't get their final place yet, because the plot area doesn't have one. They are
 * returned to the caller, which passes them to `alignToPlotArea` after the layout.
 */
import type { Rectangle } from '../../../plx/geom/rectangle.ts';
import { SimpleObjPeer } from '../../../plx/input/simpleObjPeer.ts';
import type { Container } from '../../../plx/scene/container.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { OutputText } from '../../../plx/text/outputText.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import { LayoutUtils } from '../../../plx/util/layoutUtils.ts';
import type { Chart } from '../chart.ts';
import { ChartDefaults } from '../chartDefaults.ts';
import type { ChartOptions } from '../chartOptions.ts';
import { asStyle } from '../style/levels.ts';

/** A text that must be aligned with the plot area as soon as the plot area has its place. */
interface UnalignedText {
  readonly text: OutputText;
  readonly alignment: string;
}

type TextOptions = NonNullable<ChartOptions['title' | 'subtitle' | 'footnote']>;

const OVER_PLOT_AREA = 'plotArea';

/**
 * The options accept two spellings. If both are set, `hAlign` wins.
 */
const alignmentOf = ({ hAlign, halign }: TextOptions) => hAlign ?? halign ?? 'start';
const isOverPlotArea = (alignment: string) => alignment.startsWith(OVER_PLOT_AREA);

/** Returns "center" for "plotAreaCenter". */
export function getAlignmentInPlotArea(alignment: string): string {
  // "plotAreaEnd" gives "end". A plain "plotArea" leaves an empty rest, which becomes "start".
  return alignment.slice(OVER_PLOT_AREA.length).toLowerCase() || 'start';
}

const widthOf = (text: OutputText) => text.getDimensions().w;

/**
 * Returns undefined if not even a shortened text fits, and callers then reserve no height for the
 * text. The text needs no `addChild` of its own, as `fitText` receives the container.
 */
function fitLine(chart: Chart, container: Container, options: TextOptions, space: Rectangle): OutputText | undefined {
  const text = new OutputText(chart.getCtx(), options.text, space.x, space.y);
  text.setCSSStyle(asStyle(options.style));
  if (!TextUtils.fitText(text, space.w, space.h, container)) return undefined;
  showWholeText(chart, text);
  return text;
}

/**
 * Only a shortened text has an untruncated string. A text that fits completely gets no peer.
 */
function showWholeText(chart: Chart, text: OutputText): void {
  const fullText = text.getUntruncatedTextString();
  if (fullText !== undefined) chart.getEventManager()?.associate(text, new SimpleObjPeer(fullText));
}

/**
 * Clearing the property removes the mark that keeps the text from screen readers.
 */
const exposeToScreenReaders = (text: OutputText) => text.setAriaProperty('hidden', undefined);

/** Draws title, subtitle and footnote. Returns the texts that `alignToPlotArea` must move later. */
export function renderTitles(chart: Chart, container: Container, space: Rectangle): readonly UnalignedText[] {
  const { title, footnote } = chart.getOptions();
  return [
    ...(title?.text ? renderTitle(chart, container, space, title) : []),
    ...(footnote?.text ? renderFootnote(chart, container, space, footnote) : []),
  ];
}

function renderTitle(chart: Chart, container: Container, space: Rectangle, options: TextOptions): UnalignedText[] {
  const { subtitle, titleSeparator, layout = {} } = chart.getOptions();
  const alignment = alignmentOf(options);
  const title = fitLine(chart, container, options, space);
  if (title) exposeToScreenReaders(title);
  // A title that didn't fit counts as 0, so the subtitle moves up to its place.
  let height = title?.getDimensions().h ?? 0;
  const unalignedTexts = isOverPlotArea(alignment) && title ? [{ text: title, alignment }] : [];
  if (subtitle?.text) {
    const { addedHeight, text } = renderSubtitle(chart, container, space, { title, height, alignment });
    height += addedHeight;
    if (text && isOverPlotArea(alignment)) unalignedTexts.push({ text, alignment });
  } else if (title) {
    // With a subtitle, `renderSubtitle` aligns the title, because the two may have to be placed as
    // one line.
    LayoutUtils.align(space, alignment, title, widthOf(title));
  }

  const hasSeparator = titleSeparator?.rendered === 'on';
  // With a separator, there are two gaps: this one above it, and the gap to the plot area below
  // it.
  const gap = hasSeparator ? layout.titleSeparatorGap : layout.titlePlotAreaGap;
  cutTop(space, height + ChartDefaults.getGapHeight(chart, gap));
  if (hasSeparator) {
    // The separator consists of two lines directly below each other, at `space.y` and one pixel
    // further down. They account for the 2 that is cut off afterwards.
    for (const [index, color] of [titleSeparator.upperColor, titleSeparator.lowerColor].entries()) {
      const y = space.y + index;
      const line = new Line(chart.getCtx(), space.x, y, space.x + space.w, y);
      if (color) line.setSolidStroke(color);
      line.setPixelHinting(true);
      container.addChild(line);
    }
    cutTop(space, 2 + ChartDefaults.getGapHeight(chart, layout.titlePlotAreaGap));
  }
  return unalignedTexts;
}

/**
 * Moves the upper edge and keeps the lower one: cutting 20 from y 0 and height 240 leaves y 20 and
 * height 220.
 */
function cutTop(space: Rectangle, height: number): void {
  space.y += height;
  space.h -= height;
}

interface TitleLine {
  readonly title: OutputText | undefined;
  readonly height: number;
  readonly alignment: string;
}

/** Places the subtitle beside the title if there is room, or below it. */
function renderSubtitle(
  chart: Chart,
  container: Container,
  space: Rectangle,
  { title, height, alignment }: TitleLine,
): { readonly addedHeight: number; readonly text: OutputText | undefined } {
  const { subtitle = {}, layout = {} } = chart.getOptions();
  const isRightToLeft = Agent.isRightToLeft(chart.getCtx());
  const titleWidth = title ? widthOf(title) : 0;
  const gap = ChartDefaults.getGapWidth(chart, layout.titleSubtitleGapWidth);
  const text = new OutputText(chart.getCtx(), subtitle.text, space.x, space.y);
  text.setCSSStyle(asStyle(subtitle.style));
  const { w: width, h: ownHeight } = text.getDimensions();
  // The length of title, gap and subtitle as one line: 100 + 10 + 60 = 170, for example.
  const lineWidth = titleWidth + gap + width;

  // The subtitle goes below if the line is too long, if there is no title to stand beside, or if
  // the texts are aligned with the plot area, whose width isn't known yet.
  if (lineWidth > space.w || isOverPlotArea(alignment) || !title) {
    const lineGap = ChartDefaults.getGapHeight(chart, layout.titleSubtitleGapHeight);
    text.setY(space.y + height + lineGap);
    // The height left for the subtitle excludes the title and the gap. If the subtitle doesn't
    // fit, it adds no height, not even the gap.
    const isShown = TextUtils.fitText(text, space.w, space.h - height - lineGap, container);
    if (isShown) showWholeText(chart, text);
    for (const line of [title, isShown ? text : undefined]) {
      // Texts for the plot area wait at the start until `alignToPlotArea` moves them.
      if (line) LayoutUtils.align(space, isOverPlotArea(alignment) ? 'start' : alignment, line, widthOf(line));
    }
    return isShown ? { addedHeight: ownHeight + lineGap, text } : { addedHeight: 0, text: undefined };
  }

  container.addChild(text);
  // Lines up the lower edges: a subtitle 14 high beside a title 20 high starts 6 further down.
  text.setY(space.y + height - ownHeight);
  // The title is aligned as if it were as wide as the whole line, so its x is then the left end of
  // that line.
  LayoutUtils.align(space, alignment, title, lineWidth);
  const start = title.getX();
  const [first, second] = isRightToLeft ? [text, title] : [title, text];
  first.setX(start);
  // The second text ends where the line ends. With widths of 100 and 60 and a gap of 10, the
  // subtitle starts at 110 from left to right. From right to left, the title comes second and
  // starts at 70.
  second.setX(start + lineWidth - widthOf(second));
  exposeToScreenReaders(text);
  return { addedHeight: 0, text };
}

function renderFootnote(chart: Chart, container: Container, space: Rectangle, options: TextOptions): UnalignedText[] {
  const footnote = fitLine(chart, container, options, space);
  if (!footnote) return [];
  exposeToScreenReaders(footnote);
  const { w, h } = footnote.getDimensions();
  // The text was created at the top of the space, and only its measured height tells where it must
  // start to end at the bottom.
  footnote.setY(space.y + space.h - h);
  // Only the height shrinks, because the footnote is at the lower edge and `space.y` stays valid.
  space.h -= h + ChartDefaults.getGapHeight(chart, chart.getOptions().layout?.footnoteGap);
  const alignment = alignmentOf(options);
  LayoutUtils.align(space, alignment, footnote, w);
  return isOverPlotArea(alignment) ? [{ text: footnote, alignment }] : [];
}

/**
 * Must run after the plot area has its final place. It works on a copy, so the space of the titles
 * stays as it is, and takes only the horizontal extent from the plot area.
 */
export function alignToPlotArea(texts: readonly UnalignedText[], titleSpace: Rectangle, plotArea: Rectangle): void {
  const plotAreaSpan = titleSpace.clone();
  plotAreaSpan.x = plotArea.x;
  plotAreaSpan.w = plotArea.w;
  for (const { text, alignment } of texts) {
    LayoutUtils.align(plotAreaSpan, getAlignmentInPlotArea(alignment), text, widthOf(text));
  }
}
