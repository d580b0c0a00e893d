/*
 * Runs the app inside a frame of the workbench. The phone and the start page load in parallel, and
 * the page's nodes must be in the frame before `startApp` receives it. Files chosen in the input
 * are then shared with the phone.
 */
import { Runtime, startCore } from 'vkcore';
import { startApp } from '../../start/startApp.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import { createPhone } from '../phone.ts';
import type { Piece } from '../piece.ts';
import './wholeApp.css';
import '../../shell/page.css';

/** Returns the body of the app's start page. */
async function fetchPage(): Promise<readonly Node[]> {
  // Scripts in a document from `DOMParser` don't run, so this brings in the markup alone.
  const page = new DOMParser().parseFromString(await (await fetch('/')).text(), 'text/html');
  return [...page.body.childNodes];
}

export const piece: Piece = {
  title: 'The whole app on a phone',
  isBound: true,
  render(host) {
    const previousPlatform = Runtime.current.platform;
    const label = 'Share from another app (text files count as notes)';
    const { field, input } = labelledInput(label, '', { type: 'file', multiple: true });
    const frame = make('div', { className: 'workbench-app' });
    host.append(make('div', { className: 'workbench-form' }, field), frame);
    const ended = new AbortController();
    void Promise.all([createPhone(), fetchPage()]).then(([phone, page]) => {
      // The piece may have ended during loading, and the app must not start after the previous
      // platform is back.
      if (ended.signal.aborted) return;
      frame.append(...page);
      startApp(phone, frame);
      input.addEventListener('change', () => void phone.share(input.files ?? []), { signal: ended.signal });
    });
    return () => {
      ended.abort();
      startCore(previousPlatform);
    };
  },
};
