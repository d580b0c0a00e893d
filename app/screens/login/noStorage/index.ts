import { bindNodes } from 'kxs/kxbindingprovider';
import { Config } from 'kxs/kxconfig';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import { login } from '../../../i18n/login.ts';
import { translate } from '../../../i18n/translate.ts';
import view from './view.html?raw';
import '../styles.css';

export class NoStorage {
  readonly server = location.host;

  readonly translate = translate;
  readonly tryAgain = (): void => location.reload();
}

/** In place of the app, whose core cannot begin without a storage. */
export function showNoStorage(host: Element): void {
  void Config.addStrings({ root: login });
  host.replaceChildren(...HtmlUtils.stringToNodeArray(view));
  bindNodes(host, { $data: new NoStorage() });
}
