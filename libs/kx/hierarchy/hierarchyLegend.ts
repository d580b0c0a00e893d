/*
 * Builds the legend line of a tree view from up to two sections, each a caption with a value. The
 * sections are measured at full length first, then values are shortened where the line is too
 * narrow, and finally the texts are placed from left to right. The line starts at 0; the view
 * moves it into position and subtracts its height from the remaining space.
 */
import { SimpleObjPeer } from '../plx/input/simpleObjPeer.ts';
import { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';
import type { CSSStyle } from '../plx/style/cssStyle.ts';
import { OutputText } from '../plx/text/outputText.ts';
import { TextUtils } from '../plx/text/textUtils.ts';
import { Agent } from '../plx/util/agent.ts';
import type { TreeViewOptions } from './treeOptions.ts';

const LABEL_GAP = 5;
const SECTION_GAP = 24;

interface Owner {
  getOptions(): TreeViewOptions;
  getEventManager(): { associate(node: OutputText, peer: SimpleObjPeer): void };
}

interface Section {
  readonly caption: OutputText;
  readonly value: OutputText;
}

const widthOf = ({ caption, value }: Section) => caption.getDimensions().w + LABEL_GAP + value.getDimensions().w;

function createSection(
  context: Context,
  owner: Owner,
  caption: string | undefined,
  value: string | undefined,
): Section | undefined {
  // An empty value counts as missing, so a caption doesn't appear alone.
  if (!value) return undefined;
  const { _attributeTypeTextStyle: captionStyle, _attributeValueTextStyle: valueStyle } =
    owner.getOptions().styleDefaults ?? {};
  const write = (text: string | undefined, style: CSSStyle | undefined) => {
    const node = new OutputText(context, text);
    node.setCSSStyle(style);
    return node;
  };
  return { caption: write(caption, captionStyle), value: write(value, valueStyle) };
}

/** Renders one line that explains what the size and the color of the nodes mean. */
function _renderLabels(
  context: Context,
  owner: Owner,
  container: Container,
  width: number,
  sizeText?: string,
  colorText?: string,
): Container | undefined {
  const { labelSize, labelColor } = owner.getOptions().translations ?? {};
  const size = createSection(context, owner, labelSize, sizeText);
  const color = createSection(context, owner, labelColor, colorText);
  if (!size && !color) return undefined;
  const line = new Container(context);
  container.addChild(line);
  const available = width - SECTION_GAP;
  const [sizeWidth, colorWidth] = [size ? widthOf(size) : 0, color ? widthOf(color) : 0];
  const isTooWide = sizeWidth + colorWidth > available;
  const areBothWide = sizeWidth > available / 2 && colorWidth > available / 2;
  const addSection = (section: Section | undefined, maxWidth: number, shouldTruncate: boolean): Section | undefined => {
    if (!section) return undefined;
    // Read before fitting, which can shorten the text; the tooltip needs all of it.
    const fullText = section.value.getTextString();
    // Only the value gives way, never the caption. With a limit of 250 and a caption of 40, the
    // value gets 250 - 40 - 5 = 205.
    const maxTextWidth = shouldTruncate
      ? maxWidth - section.caption.getDimensions().w - LABEL_GAP
      : Number.POSITIVE_INFINITY;
    if (!TextUtils.fitText(section.value, maxTextWidth, Number.POSITIVE_INFINITY, line)) return undefined;
    line.addChild(section.caption);
    if (section.value.isTruncated()) owner.getEventManager().associate(section.value, new SimpleObjPeer(fullText));
    return section;
  };
  const isSizeWider = sizeWidth > colorWidth;
  // If both sections exceed half, each gets half. Otherwise only the wider one is cut, to what the
  // other leaves. With 400 available, widths of 300 and 150 limit the size section to 250 and
  // leave the color section whole; 300 and 250 give 200 each.
  const maxWidths = areBothWide ? [available / 2, available / 2] : [available - colorWidth, available - sizeWidth];
  const sections = [
    addSection(size, maxWidths[0] ?? 0, isTooWide && (areBothWide || isSizeWider)),
    addSection(color, maxWidths[1] ?? 0, isTooWide && (areBothWide || !isSizeWider)),
  ].filter((section) => section !== undefined);
  const isRightToLeft = Agent.isRightToLeft(context);
  let x = 0;
  // Right-to-left order reverses both the sections and the texts within them, while `x` still
  // grows to the right.
  for (const { caption, value } of isRightToLeft ? sections.reverse() : sections) {
    for (const text of isRightToLeft ? [value, caption] : [caption, value]) {
      const { w } = text.getDimensions();
      text.setX(x);
      x += w + LABEL_GAP;
    }
    // The loop has already added one `LABEL_GAP` after the last text, so this brings the distance
    // between sections to exactly 24.
    x += SECTION_GAP - LABEL_GAP;
  }
  return line;
}

export const TreeViewLegendUtils = { _renderLabels } as const;
