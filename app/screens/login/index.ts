import { bindNodes } from 'kxs/kxbindingprovider';
import { HtmlUtils } from 'kxs/kxhtmlutils';
import view from './view.html?raw';
import LoginViewModel from './viewModel.ts';

/**
 * Shows the login screen in an element until the returned function is called. Raises "loginComplete" when the user has
 * signed in.
 */
export function showLogin(host: Element): () => void {
  host.append(...HtmlUtils.stringToNodeArray(view));
  const viewModel = new LoginViewModel();
  const end = bindNodes(host, { $data: viewModel });
  viewModel.connected();
  return () => {
    viewModel.disconnected();
    end();
    host.replaceChildren();
  };
}
