import { afterEach, beforeEach } from 'vitest';
import { Context } from '../plx/scene/context.ts';
import { Agent } from '../plx/util/agent.ts';

/** Creates a drawing context in the top left corner of the page for each test, and removes it afterwards. */
export function useDrawing(width = 300, height = 200) {
  let host: HTMLElement;
  let context: Context;

  beforeEach(() => {
    host = document.createElement('div');
    host.className = 'kx-plxbase';
    host.style.cssText = `position: absolute; top: 0; left: 0; width: ${width}px; height: ${height}px`;
    document.body.append(host);
    context = new Context(host);
    Object.assign(context.getSvgDocument().style, { width: '100%', height: '100%' });
  });

  afterEach(() => {
    context.destroy();
    host.remove();
    Agent.setTouchDevice(undefined);
  });

  return {
    get host(): HTMLElement {
      return host;
    },

    get context(): Context {
      return context;
    },
  };
}
