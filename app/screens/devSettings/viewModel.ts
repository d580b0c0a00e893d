/*
 * Backs a screen with a log level and two switches, whose observables hold what the user picks
 * until it is confirmed. Proceeding reads the current values, passes them on in a single call and
 * then navigates back, while going back directly drops them.
 */
import type { ModuleViewModel } from 'kxs/kxmodule';
import { observable } from 'kxs/kxobservable';
import { say } from '../../i18n/settings.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { useDeveloperSettingsOnce } from '../../shell/developerSettings.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { Constants } from '../../vocabulary/index.ts';
import { createLogLevels, Switch } from '../settings/settingChoices.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../settings/styles.css';

/** Settings that developers change for a single run of the app. */
export default class DevSettingsViewModel implements ModuleViewModel {
  readonly logLevel = observable('error');
  /**
   * Field initialisers run from top to bottom, so the observable has to exist before the choices
   * are built on it.
   */
  readonly logLevels = createLogLevels(this.logLevel);
  readonly useDefaultAppDef = new Switch('useDefaultAppDef');
  readonly forceOffline = new Switch('forceOffline');
  /**
   * Holds the same two objects as the fields above, so a switch flipped through this list is what
   * proceed reads.
   */
  readonly switches = [this.useDefaultAppDef, this.forceOffline];

  readonly translate = say;
  readonly slimHeaderProps = { primaryAction: { icon: 'chevron_left' }, title: this.translate('labels.devSettings') };

  connected(): void {
    callPageElement('askCorvane', 'hide');
  }

  readonly proceed = (): void => {
    useDeveloperSettingsOnce({
      logLevel: this.logLevel.value,
      useDefaultAppDef: this.useDefaultAppDef.isOn.value,
      forceOffline: this.forceOffline.isOn.value,
    });
    this.back();
  };

  readonly back = (): void => handleNavigation(Constants.NAVIGATION_ACTION_BACK);
}
