/** Distance between a button and its menu, and between the menu and the edge of the window, in pixels. */
const gap = 4;

/**
 * At a desk, places the panel of a sheet at the button that has opened it, like a menu. Returns false if the panel
 * belongs at the lower edge of the window.
 */
export function placeAtOpener(panel: HTMLElement, opener: Element | null): boolean {
  const { left, right, top, bottom, width } = opener?.getBoundingClientRect() ?? new DOMRect();
  const isAtDesk = matchMedia('(hover: hover) and (width >= 60rem)').matches;
  const isPlaced = isAtDesk && width > 0 && opener !== document.body;
  const opensDown = top + bottom < innerHeight;
  const startsLeft = left + right < innerWidth;
  const places = {
    top: opensDown && bottom + gap,
    bottom: !opensDown && innerHeight - top + gap,
    left: startsLeft && left,
    right: !startsLeft && innerWidth - right,
    'max-block-size': (opensDown ? innerHeight - bottom : top) - 2 * gap,
  };
  for (const [name, value] of Object.entries(places)) {
    if (isPlaced && value !== false) panel.style.setProperty(name, `${value}px`);
    else panel.style.removeProperty(name);
  }
  return isPlaced;
}
