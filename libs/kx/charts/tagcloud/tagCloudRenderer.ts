/*
 * Turns the options of a tag cloud into positioned words. Each visible item gets a font size from
 * its value, a text with its styles, and a peer registered with the cloud. Only when all words are
 * in the container are they measured and passed to a layout, which returns their centers and a
 * common scale. The last step applies both to the words.
 */
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { Container } from '../../plx/scene/container.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { Agent } from '../../plx/util/agent.ts';
import { asStyle } from '../chart/style/levels.ts';
import { isLink } from './links.ts';
import type { TagCloud } from './tagCloud.ts';
import { TagCloudItem, TagCloudObjPeer } from './tagCloudItem.ts';
import { cloudLayout, getFontSizeFunc, rectangleLayout } from './tagCloudLayout.ts';
import type { TagCloudItemOptions, TagCloudOptions } from './tagCloudOptions.ts';

/** How many times larger the largest words are than the smallest. */
const FONT_SIZE_RATIO = 3;

/**
 * Returns two styles: the first with the color and everything that affects the size of the word, the second with the
 * rest.
 */
function getStyles(options: TagCloudOptions, item: TagCloudItemOptions, fontSize: number): [CSSStyle, CSSStyle] {
  const { _style, svgStyle, style } = options.styleDefaults ?? {};
  const [commonStyle, itemStyle] = [asStyle(svgStyle ?? style), asStyle(item.svgStyle ?? item.style)];
  const otherStyle = CSSStyle.mergeStyles([commonStyle, itemStyle]);
  // The default style is shared by all words, so each one needs its own copy to change.
  const textStyle = _style?.clone() ?? new CSSStyle();
  for (const name of CSSStyle.getTextMeasurementProperties()) {
    const value = otherStyle.getStyle(name);
    if (value) textStyle.setStyle(name, value);
    // Without a value, this removes the property.
    otherStyle.setStyle(name);
  }
  // The color is chosen separately below, because the `color` of the item ranks between the two
  // styles.
  otherStyle.setStyle(CSSStyle.COLOR);
  const color = itemStyle?.getStyle(CSSStyle.COLOR) ?? item.color ?? commonStyle?.getStyle(CSSStyle.COLOR);
  if (color) textStyle.setStyle(CSSStyle.COLOR, color);
  // Set last, so that the calculated size replaces a font size from the custom styles.
  textStyle.setStyle(CSSStyle.FONT_SIZE, String(fontSize));
  return [textStyle, otherStyle];
}

/** Creates the visible words, and lays them out in the space. */
export function _renderItems(cloud: TagCloud, container: Container, space: Rectangle): readonly TagCloudItem[] {
  const options = cloud.getOptions();
  const { items = [], hiddenCategories = [], selectionMode = 'none', layout } = options;
  const values = items.map(({ value = 0 }) => value);
  // Hidden items count too, so the remaining words keep their size when a category is hidden.
  // Without items, the limits are infinite, but then `sizeOf` is never called.
  const sizeOf = getFontSizeFunc(Math.min(...values), Math.max(...values), FONT_SIZE_RATIO);
  const words = items.flatMap((item, index) => {
    const categories = item.categories ?? (item.label === undefined ? [] : [item.label]);
    // One hidden category is enough to hide a word. Items with a missing or empty label never
    // appear.
    if (!item.label || categories.some((category) => hiddenCategories.includes(category))) return [];
    const fontSize = sizeOf(item.value ?? 0);
    const word = new TagCloudItem(cloud, item, ...getStyles(options, item, fontSize));
    const peer = new TagCloudObjPeer(cloud, word, { ...item, categories });
    peer.setSelectable(selectionMode !== 'none');
    if (peer.isSelectable() || isLink(item.url)) word.setCursor('pointer');
    cloud.getEventManager().associate(word, peer);
    // Registers the index in `items`, not the position among the visible words. If the first of
    // three items is hidden, the others keep the indices 1 and 2.
    cloud.registerObject(peer, index);
    container.addChild(word);
    return [{ word, fontSize }];
  });
  // Measured at the full font size; the layout decides how much the words have to shrink.
  const sizes = words.map(({ word }) => word.getDimensions());
  const isRightToLeft = Agent.isRightToLeft(cloud.getCtx());
  const { scale, places } =
    layout === 'cloud' ? cloudLayout(space, sizes) : rectangleLayout(space, sizes, isRightToLeft);
  words.forEach(({ word, fontSize }, index) => {
    const { x, y } = places[index] ?? { x: 0, y: 0 };
    // Shrinks the text through its font size: 36 with a scale of 0.5 becomes 18.
    if (scale < 1) word.setFontSize(fontSize * scale);
    // The places are relative to the corner of the space, so its offset has to be added.
    word.setX(space.x + x).setY(space.y + y);
  });
  return words.map(({ word }) => word);
}
