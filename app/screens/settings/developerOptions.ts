import { observable } from 'kxs/kxobservable';
import type { Json } from 'platform';
import { log, util, webstore } from 'vkcore';
import { sessionKeysOfRun } from '../../auth/loginService.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { isRecord, keepDeveloperSettings, readKeptDeveloperSettings } from '../../shell/developerSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { Choice, createLogLevels, Switch } from './settingChoices.ts';

const minute = 60_000;

/** Intervals for sending logs to the server. The app recognizes a stored interval by `text`, the core reads `value`. */
const logSyncIntervals = [
  { text: { ref: 'settings.INTERVAL_QUARTER' }, value: 15 * minute },
  { text: { ref: 'settings.INTERVAL_HOUR' }, value: 60 * minute },
  { text: { ref: 'settings.INTERVAL_HALF_DAY' }, value: 12 * 60 * minute },
  { text: { ref: 'settings.INTERVAL_DAY' }, value: 24 * 60 * minute },
] as const;

const switchNames = [
  'useDefaultAppDef',
  'forceOffline',
  'enableBotVoice',
  'enableBotReadOut',
  'enableArchive',
  'enableTextscan',
  'enableUrlPayloadLogging',
  'enableTraversalWithRamChecking',
  'enableNewFeatures',
  'enableGQL',
] as const;

/** On until developers turn them off. If they were off by default, saving any other option would turn them off. */
const onByDefault: readonly string[] = ['enableBotVoice', 'enableBotReadOut', 'enableTextscan'];

function refOf(interval: Json | undefined): Json | undefined {
  const text = isRecord(interval) ? interval.text : undefined;
  return isRecord(text) ? text.ref : undefined;
}

/** Developers' options for the app, which apply from the next sign-in. */
export class DeveloperOptions {
  readonly logLevel = observable<string>('error');
  /** Text key of the chosen interval. Empty if the core decides. */
  readonly syncLogTimeInterval = observable('');
  readonly logLevels = createLogLevels(this.logLevel);
  readonly intervals = logSyncIntervals.map(({ text: { ref } }) => new Choice(this.syncLogTimeInterval, ref, ref));
  readonly switches = switchNames.map((name) => new Switch(name));

  constructor() {
    const storedSettings = readKeptDeveloperSettings();
    if (typeof storedSettings.logLevel === 'string') this.logLevel.value = storedSettings.logLevel;
    const ref = refOf(storedSettings.syncLogTimeInterval);
    if (typeof ref === 'string') this.syncLogTimeInterval.value = ref;
    for (const { name, isOn } of this.switches)
      isOn.value = (storedSettings[name] ?? onByDefault.includes(name)) === true;
  }

  readonly applyDevSettings = (): void => {
    webstore.WebStoreFactory.getSessionStore().delete(sessionKeysOfRun);
    const interval = logSyncIntervals.find(({ text: { ref } }) => ref === this.syncLogTimeInterval.value);
    keepDeveloperSettings({
      logLevel: this.logLevel.value,
      syncLogTimeInterval: interval ?? null,
      ...Object.fromEntries(this.switches.map(({ name, isOn }) => [name, isOn.value])),
    });
    handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'login');
  };
}

/** Lets support log the app's memory usage. */
export class MemoryMonitor {
  readonly isMonitoring = observable(util.LogMonitor.getInstance().isRunning());

  readonly toggle = (): void => {
    if (this.isMonitoring.value) this.stop();
    else this.#start();
  };

  stop(): void {
    util.LogMonitor.getInstance().stop();
    this.isMonitoring.value = false;
  }

  #start(): void {
    const logger = log.VKCoreLogger.getLogger();
    // If only errors are logged, these entries would be dropped.
    if (!logger.isLogLevelTrace()) logger.setLogLevel('info');
    util.LogMonitor.getInstance().start();
    this.isMonitoring.value = true;
  }
}
