import { createElement, render } from 'preact';
import { act as promiseOfAct } from 'preact/test-utils';
import { afterEach, beforeEach } from 'vitest';

/** Renders at once what comes of the work, its effects included. */
export function act(work: () => void): void {
  void promiseOfAct(work);
}

/** Lets each test of a file try hooks on a button, and cleans up after it. */
export function useProbe() {
  let host: HTMLElement;

  beforeEach(() => {
    host = document.createElement('div');
    document.body.append(host);
  });

  afterEach(() => {
    act(() => render(null, host));
    host.remove();
  });

  return {
    /** Renders a button with the props that the hooks give, and returns what renders it again. */
    show(useHooks: () => object): () => void {
      const Probe = () => createElement('button', { type: 'button', ...useHooks() });
      const draw = () => act(() => render(createElement(Probe, null), host));
      draw();
      return draw;
    },

    get button(): HTMLButtonElement {
      const button = host.querySelector('button');
      if (!button) throw new Error('Nothing is shown.');
      return button;
    },

    get host(): HTMLElement {
      return host;
    },

    /** Sends events to the button, and renders what comes of them. */
    send(...events: readonly Event[]): void {
      act(() => {
        for (const event of events) this.button.dispatchEvent(event);
      });
    },
  };
}
