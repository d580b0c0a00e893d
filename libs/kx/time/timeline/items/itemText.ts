/*
 * Places the image and the text lines of an item in its bubble, centred across the height and laid
 * out from the right in right-to-left pages.
 */
import type { Container } from '../../../plx/scene/container.ts';
import { ToolkitImage } from '../../../plx/shapes/toolkitImage.ts';
import { OutputText } from '../../../plx/text/outputText.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import { Agent } from '../../../plx/util/agent.ts';
import type { TimelineItemRecord } from '../timelineOptions.ts';
import { BUBBLE_PADDING, ITEM_CONTENT_SPACING, THUMBNAIL_SIZE } from '../timelineStyles.ts';
import type { ItemLooks, Size } from './itemLooks.ts';

/** Draws the image and the texts of an item into a bubble of this size. The image comes first. */
export function renderItemText(container: Container, record: TimelineItemRecord, looks: ItemLooks, size: Size): void {
  const context = container.getCtx();
  const isMirrored = Agent.isRightToLeft(context);
  /** Mirrors a position in right-to-left pages. */
  const toX = (at: number, width: number) => (isMirrored ? size.width - at - width : at);
  const { thumbnail } = record;
  if (thumbnail) {
    const [x, y] = [toX(BUBBLE_PADDING, THUMBNAIL_SIZE), (size.height - THUMBNAIL_SIZE) / 2];
    const image = new ToolkitImage(context, thumbnail, x, y, THUMBNAIL_SIZE, THUMBNAIL_SIZE, '_tn');
    image.setMouseEnabled(false);
    container.addChild(image);
  }
  const lines = looks.getLines(record);
  // Uses the same padding, image size and gap as `ItemLooks.measure`. The two have to change
  // together.
  const at = BUBBLE_PADDING + (thumbnail ? THUMBNAIL_SIZE + ITEM_CONTENT_SPACING : 0);
  const width = size.width - at - BUBBLE_PADDING;
  // In a bubble of height 50, lines of 16 and 14 start at (50 - 30) / 2 = 10 and 26.
  let y = (size.height - lines.reduce((sum, { height }) => sum + height, 0)) / 2;
  for (const { text, style, className, height } of lines) {
    // Mirrored lines are aligned by their right edge, so they're placed with a width of 0: in a
    // bubble of width 200, position 10 becomes 190.
    const line = new OutputText(context, text, isMirrored ? toX(at, 0) : at, y);
    line.setCSSStyle(style);
    line.setClassName(className);
    if (isMirrored) line.alignRight();
    // The line isn't added here, as `fitText` gets the container. The infinite height leaves the
    // width as the only limit.
    TextUtils.fitText(line, width + 1, Number.POSITIVE_INFINITY, container);
    y += height;
  }
}
