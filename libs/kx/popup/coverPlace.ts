import { isHandlingAction, whenNotPressed } from '../kernel/dom/press.ts';
import { hasScrolledSince } from '../kernel/dom/recentInput.ts';
import { reactionTime } from '../kernel/dom/replacement.ts';
import { layerSelector } from './layerMark.ts';
import { getOpenPopupLayer } from './layers.ts';
import { findFollower } from './position/targetFollower.ts';

/**
 * Covers the place of a popup for a moment if it closes because its target is no longer visible, for example because
 * another user has deleted its row. A press that was aimed at the popup would otherwise hit the page behind it. Call this
 * when the popup begins to close.
 */
export async function coverPlaceOf(popup: Element): Promise<void> {
  const layer = getOpenPopupLayer(popup);
  const follower = findFollower(popup);
  // Users who remove the target or scroll it away themselves may click on the page right after that.
  if (!layer || !follower || isHandlingAction() || hasScrolledSince(performance.now())) return;
  const { parentElement: ancestor } = layer;
  const { left, top, width, height } = popup.getBoundingClientRect();
  // Lists move the focus before they remove a row, which closes the popup first.
  await undefined;
  const { pageWithoutTarget } = follower;
  if (!pageWithoutTarget) return;
  const cover = document.createElement('div');
  cover.className = 'kx-popup-cover';
  Object.assign(cover.style, { left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` });
  for (const type of ['mousedown', 'touchend']) cover.addEventListener(type, (event) => event.preventDefault());
  // In the layer of an outer popup, which must stay open if the cover is pressed.
  (ancestor?.closest(layerSelector) ?? pageWithoutTarget).append(cover);
  await new Promise((resolve) => setTimeout(resolve, reactionTime));
  await whenNotPressed(cover);
  cover.remove();
}
