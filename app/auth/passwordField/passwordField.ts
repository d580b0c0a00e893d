import { HtmlUtils } from 'kxs/kxhtmlutils';
import { observable } from 'kxs/kxobservable';
import { say } from '../../i18n/login.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants } from '../../vocabulary/index.ts';
import view from './view.html?raw';
import './styles.css';

/** Password input whose text the user can reveal. `kx-bind-dom` displays it. In form data, its name is "password". */
export class PasswordField {
  readonly value = observable('');
  readonly isInvalid = observable(false);
  readonly isShown = observable(false);

  readonly view = HtmlUtils.stringToNodeArray(view);
  readonly data = this;

  readonly translate = say;

  readonly toggleShowPassword = ({ currentTarget }: Event): void => {
    this.isShown.value = !this.isShown.value;
    logGesture(Constants.LOGIN_TOGGLE_SHOW_PASSWORD, this.isShown.value ? 'show' : 'hide');
    if (currentTarget instanceof Element) currentTarget.parentElement?.querySelector('input')?.focus();
  };
}
