import { Logger } from '../../kernel/logger.ts';

interface Drawn {
  /** False where there is nothing to draw now. */
  measure(): boolean;
  draw(): void;
}

const waiting = new Set<Drawn>();

function attempt(step: () => boolean): boolean {
  try {
    return step();
  } catch (error) {
    Logger.error('A gauge could not be drawn:', error);
    return false;
  }
}

/**
 * Draws what comes into the page in one go, such as the gauges on the cards of a list. All of them measure before the first one draws,
 * so the page is laid out once, and not once for each.
 */
export function drawTogether(widget: Drawn): void {
  waiting.add(widget);
  if (waiting.size > 1) return;
  void Promise.resolve().then(() => {
    const widgets = [...waiting];
    waiting.clear();
    const measured = widgets.filter((one) => attempt(() => one.measure()));
    for (const one of measured) {
      attempt(() => {
        one.draw();
        return true;
      });
    }
  });
}
