import { Logger } from '../../kernel/logger.ts';

interface DrawableWidget {
  /** Returns false if there is nothing to draw. */
  measure(): boolean;
  draw(): void;
}

const pendingWidgets = new Set<DrawableWidget>();

function attempt(step: () => boolean): boolean {
  try {
    return step();
  } catch (error) {
    Logger.error('Failed to draw a gauge:', error);
    return false;
  }
}

/**
 * Draws widgets together if they are added to the page at the same time, such as the gauges on the cards of a list. All
 * of them measure before the first one draws, so the browser lays out the page once, not once per widget.
 */
export function drawInBatch(widget: DrawableWidget): void {
  pendingWidgets.add(widget);
  if (pendingWidgets.size > 1) return;
  void Promise.resolve().then(() => {
    const widgets = [...pendingWidgets];
    pendingWidgets.clear();
    const measured = widgets.filter((one) => attempt(() => one.measure()));
    for (const one of measured) {
      attempt(() => {
        one.draw();
        return true;
      });
    }
  });
}
