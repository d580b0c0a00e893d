import { warn } from '../../core/report.ts';
import type { WidgetComponent } from './widgetComponent.ts';

/** Time after the page was last resized until the window is placed again, in milliseconds. */
const resizePause = 500;

/** Adds an embedded window to the host's element. */
function addEmbedded({ element, util }: WidgetComponent): () => void {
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

/** Adds a floating window to the page. It opens towards the center, and its button stays inside the page. */
function addFloating({ element, util }: WidgetComponent): () => void {
  let stopTimer = () => {};
  const place = () => {
    const { left, width } = element.getBoundingClientRect();
    if (left < 0) element.style.left = '10px';
    if (left > window.innerWidth) element.style.right = '10px';
    element.classList.toggle(util.cssClass('pos-left'), left + width / 2 < window.innerWidth / 2);
  };
  const placeSoon = () => {
    stopTimer();
    stopTimer = util.after(resizePause, place);
  };
  document.body.append(element);
  place();
  window.addEventListener('resize', placeSoon, { signal: util.signal });
  return () => {};
}

/** Adds the window to the page. Returns a function that undoes the changes to the host's elements. */
export const mountWidget = (widget: WidgetComponent): (() => void) =>
  widget.util.settings.embedded ? addEmbedded(widget) : addFloating(widget);
