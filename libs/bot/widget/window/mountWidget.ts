import { warn } from '../../core/report.ts';
import type { WidgetComponent } from './widgetComponent.ts';

/** Milliseconds without a change of the page's size, after which the window finds its side again. */
const pause = 500;

/** Puts an embedded window into the host's element. */
function embed({ element, util }: WidgetComponent): () => void {
  const { targetElement = '', theme } = util.settings;
  const target = document.getElementById(targetElement);
  if (!target) {
    warn(`Target Element not specified: there is none with the ID '${targetElement}'.`);
    return () => {};
  }
  const classes = ['wrapper', 'embedded', theme];
  util.addCSSClass(target, ...classes);
  target.append(element);
  return () => util.removeCSSClass(target, ...classes);
}

/** Lets a floating window open towards the middle of the page, and keeps its button on the page. */
function float({ element, util }: WidgetComponent): () => void {
  let stopTimer = () => {};
  const place = () => {
    const { left, width } = element.getBoundingClientRect();
    if (left < 0) element.style.left = '10px';
    if (left > window.innerWidth) element.style.right = '10px';
    element.classList.toggle(util.cssClass('pos-left'), left + width / 2 < window.innerWidth / 2);
  };
  const placeSoon = () => {
    stopTimer();
    stopTimer = util.after(pause, place);
  };
  document.body.append(element);
  place();
  window.addEventListener('resize', placeSoon, { signal: util.signal });
  return () => {};
}

/** Puts the window into the page. Returns what undoes its traces in elements of the host. */
export const mountWidget = (widget: WidgetComponent): (() => void) =>
  widget.util.settings.embedded ? embed(widget) : float(widget);
