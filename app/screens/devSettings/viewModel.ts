import { Config } from 'kxs/kxconfig';
import type { ModuleViewModel } from 'kxs/kxmodule';
import { observable } from 'kxs/kxobservable';
import { settings } from '../../i18n/settings.ts';
import { translate } from '../../i18n/translate.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { useDeveloperSettingsOnce } from '../../shell/developerSettings.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { Constants } from '../../vocabulary/index.ts';
import { createLogLevels, Switch } from '../settings/options.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../settings/styles.css';

void Config.addStrings({ root: settings });

/** What developers change for one run of the app. */
export default class DevSettingsViewModel implements ModuleViewModel {
  readonly logLevel = observable('error');
  readonly logLevels = createLogLevels(this.logLevel);
  readonly useDefaultAppDef = new Switch('useDefaultAppDef');
  readonly forceOffline = new Switch('forceOffline');
  readonly switches = [this.useDefaultAppDef, this.forceOffline];

  readonly translate = translate;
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
