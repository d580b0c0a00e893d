/*
 * Fills the host element with a view and binds it to the server name, the translations and a
 * reload action.
 */
import { bindNodes } from 'kxs/kxbindingprovider';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { say } from '../../../i18n/login.ts';
import view from './view.html?raw';
import '../styles.css';

export class NoStorage {
  readonly server = location.host;

  readonly translate = say;
  readonly tryAgain = (): void => location.reload();
}

/** Replaces the app, which can't start without storage. */
export function showNoStorage(host: Element): void {
  host.replaceChildren(...HtmlUtils.stringToNodeArray(view));
  // bindNodes gets only the host, so the view must already be in it.
  bindNodes(host, { $data: new NoStorage() });
}
