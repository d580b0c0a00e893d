/*
 * Draws a legend into a given space, or measures one without drawing. Both ways pass the result of
 * measureLegend to layoutLegend, so they agree on sizes. When drawing, the placed titles, items
 * and collapse buttons go into one content container, which is put into a scrollable pane if the
 * layout calls for scrolling. The caller gets back the peers, buttons and pane, and the options
 * record whether the legend scrolls.
 */
import { SimpleScrollableContainer } from '../../plx/controls/simpleScrollableContainer.ts';
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { SimpleObjPeer } from '../../plx/input/simpleObjPeer.ts';
import { Container } from '../../plx/scene/container.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import { asStyle } from '../chart/style/levels.ts';
import { CollapseButton } from './collapseButton.ts';
import { areItemsToggles, isItemHidden } from './itemState.ts';
import type { Legend } from './legend.ts';
import { type LegendPart, layoutLegend, type PlacedItem, type PlacedTitle, SCROLLBAR_SPACE } from './legendLayout.ts';
import { _FOCUS_GAP, getSymbolSize, getTitleStyle, measureLegend } from './legendMeasures.ts';
import { LegendObjPeer } from './legendObjPeer.ts';
import type { LegendOptions } from './legendOptions.ts';
import { _createLegendSymbol } from './legendSymbols.ts';

/**
 * For items whose category is hidden. The hex color applies where the variable isn't defined.
 */
const HIDDEN_TEXT = 'var(--ink-2, #4f546a)';

export interface DrawnLegend {
  /** Bounds of the legend, including the outer gaps. */
  readonly box: Rectangle;
  readonly peers: readonly LegendObjPeer[];
  readonly buttons: readonly CollapseButton[];
  /** Scrolls the legend. Undefined if all of it fits. */
  readonly pane: SimpleScrollableContainer | undefined;
}

/**
 * A missing group and an empty object both count as having no members.
 */
const hasMembers = (group: object | undefined) => Object.keys(group ?? {}).length > 0;

function _renderBackground(legend: Legend, parent: Container, { x, y, w, h }: Rectangle): void {
  const { backgroundColor, borderColor, dnd }: LegendOptions = legend.getOptions();
  const supportsDragAndDrop = hasMembers(dnd?.drop?.legend) || hasMembers(dnd?.drag?.series);
  // With drag and drop configured, the rectangle is added even without colors. Its invisible fill
  // makes the gaps between the items part of an area that can receive pointer events.
  if (!backgroundColor && !borderColor && !supportsDragAndDrop) return;
  const background = new Rect(legend.getCtx(), x, y, w, h);
  if (backgroundColor) background.setSolidFill(backgroundColor);
  else background.setInvisibleFill();
  if (borderColor) {
    background.setStroke(new Stroke(borderColor));
    background.setPixelHinting(true);
  }
  parent.addChild(background);
}

function _renderTitle(legend: Legend, parent: Container, { box, text, section }: PlacedTitle): void {
  const options = legend.getOptions();
  const title = new OutputText(legend.getCtx(), text, box.x, box.y);
  title.setCSSStyle(getTitleStyle(options, section));
  parent.addChild(title);
  const fullTitle = section ? section.title : options.title;
  // The placed text differs from the full title only if it was shortened. A title shown in full
  // needs no peer.
  if (fullTitle === text) return;
  title.setUntruncatedTextString(fullTitle);
  legend.getEventManager().associate(title, new SimpleObjPeer(fullTitle));
}

function createItemText(legend: Legend, parent: Container, { item, box, textWidth }: PlacedItem): OutputText {
  const context = legend.getCtx();
  const isRightToLeft = context.getReadingDirection() === 'rtl';
  // The text takes up the end of the box away from the symbol. For a box at 100 with width 80 and
  // a textWidth of 60, it starts at 100 + 80 - 60 = 120. Right to left, x is the right edge of the
  // text, 100 + 60 = 160, which requires the alignRight call below.
  const text = new OutputText(context, item.text, isRightToLeft ? box.x + textWidth : box.x + box.w - textWidth);
  text.setCSSStyle(asStyle(legend.getOptions().textStyle));
  if (isRightToLeft) text.alignRight();
  // The infinite height leaves the width as the only limit. The text is returned even if it
  // doesn't fit, as the peer needs it among its visible nodes.
  if (TextUtils.fitText(text, textWidth, Number.POSITIVE_INFINITY, parent)) {
    TextUtils.centerTextVertically(text, box.y + box.h / 2);
  }
  return text;
}

function _createLegendItem(legend: Legend, parent: Container, placed: PlacedItem): LegendObjPeer {
  const { item, box } = placed;
  const [context, options] = [legend.getCtx(), legend.getOptions()];
  const isHidden = isItemHidden(options, item);
  const text = createItemText(legend, parent, placed);
  if (isHidden) text.setSolidFill(HIDDEN_TEXT);
  const { symbolWidth: w, symbolHeight: h } = getSymbolSize(options);
  // This is the center of the symbol. In a box at 100 with width 80, a symbol of width 12 is
  // centered at 106, or at 174 from right to left.
  const x = context.getReadingDirection() === 'rtl' ? box.x + box.w - w / 2 : box.x + w / 2;
  const symbol = _createLegendSymbol({ context, options, isHidden }, item, { x, y: box.y + box.h / 2, w, h });
  parent.addChild(symbol);
  const gap = _FOCUS_GAP;
  // A box of 80 by 40 gets a target of 84 by 44. The row height in measureLegend counts on this
  // margin to reach the minimum height for tapping.
  const target = new Rect(context, box.x - gap, box.y - gap, box.w + 2 * gap, box.h + 2 * gap);
  target.setInvisibleFill();
  // Added after the symbol and the text so that it lies above them and receives the pointer
  // events.
  parent.addChild(target);
  // Whether the text is truncated is known only after createItemText has fitted it, so the peer is
  // created last.
  const peer = LegendObjPeer.associate(legend, placed, { target, visibleNodes: [symbol, text] }, text.isTruncated());
  if (areItemsToggles(options) || peer.isDrillable()) target.setCursor('pointer');
  if (peer.isNavigable()) target.setAriaRole('img');
  peer.updateAriaLabel();
  return peer;
}

/** Draws the legend into the space. Undefined if there is nothing to draw, or no space for it. */
export function render(legend: Legend, parent: Container, space: Rectangle): DrawnLegend | undefined {
  const options = legend.getOptions();
  const context = legend.getCtx();
  // Added to the parent and not to the content, so it stays in place while the legend scrolls. It
  // is drawn even if the layout turns out to be undefined.
  _renderBackground(legend, parent, space);
  const layout = layoutLegend(options, space, measureLegend(context, options));
  // Set before the early return, so that a legend without a layout doesn't keep the value of an
  // earlier render.
  options._isScrollingLegend = layout?.isScrolling ?? false;
  if (!layout) return undefined;
  const content = new Container(context);
  const partsOf = <Type extends LegendPart['type']>(type: Type) =>
    layout.parts.filter((part): part is Extract<LegendPart, { type: Type }> => part.type === type);
  // Titles are added first, then items, then buttons, whatever their order in the layout, so
  // buttons lie on top where parts overlap.
  for (const title of partsOf('title')) _renderTitle(legend, content, title);
  const peers = partsOf('item').map((item) => _createLegendItem(legend, content, item));
  const buttons = partsOf('button').map((placed) => {
    // The handler refers to the constant being assigned here. This works because it is called on a
    // click, after the constructor has returned.
    const button = new CollapseButton(legend, placed, (event) =>
      legend.getEventManager().onCollapseButtonClick(event, button),
    );
    legend.getEventManager().associate(button, button);
    content.addChild(button);
    return button;
  });
  const pane = layout.isScrolling ? new SimpleScrollableContainer(context, space.w, space.h) : undefined;
  pane?.getScrollingPane().addChild(content);
  parent.addChild(pane ?? content);
  // Runs once the pane has both its content and its parent.
  pane?.prepareContentPane();
  return { box: layout.box, peers, buttons, pane };
}

/** Returns the bounds that `render` would need, without drawing anything. */
export function measure(legend: Legend, options: LegendOptions, width: number, height: number): Rectangle {
  // Works on the options passed in, and unlike render leaves _isScrollingLegend alone.
  const space = new Rectangle(0, 0, width, height);
  const layout = layoutLegend(options, space, measureLegend(legend.getCtx(), options));
  if (!layout) return new Rectangle();
  const { x, y, w, h } = layout.box;
  // Reserves space for the scrollbar on both sides, so that the legend stays centered.
  return new Rectangle(x, y, layout.isScrolling ? Math.min(width, w + 2 * SCROLLBAR_SPACE) : w, h);
}
