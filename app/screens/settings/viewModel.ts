/*
 * Drives the settings screen, where `selectedView` decides which section, PIN step or loading view
 * is visible. Selecting a section first loads its data and then shows it, and `#show` is the one
 * place that changes the view, together with header, scroll position and focus. The screen visit
 * ties the store to the screen: `connected` starts following the company's settings for updates,
 * and `dispose` ends the visit. Signing out and resetting switch to the loading view. A failed
 * reset, or a demo mode that can't be left, brings the list of sections back.
 */
import type { ModuleViewModel } from 'kxs/kxmodule';
import { observable } from 'kxs/kxobservable';
import { actions, log, offline, Runtime, services, state, util } from 'vkcore';
import { createLicence } from '../../auth/licence/licence.ts';
import { LoginService } from '../../auth/loginService.ts';
import { resetApp } from '../../auth/resetApp.ts';
import { errorCodeOf } from '../../auth/signInError.ts';
import { parseEnvironment } from '../../auth/userEnvironment.ts';
import { showAlert, showConfirm } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/settings.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { overrideBackButton } from '../../records/saving/overrideBackButton.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { refreshAppointmentLocalNotifications } from '../../reminders/appointmentNotificationUtils.ts';
import { announce } from '../../shell/accessibility.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { countPendingRecords } from '../../shell/unsentRecords.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { PRIVACY_POLICY_END_POINT } from '../../vocabulary/endPoints.ts';
import { Constants, VKErrors } from '../../vocabulary/index.ts';
import { AppStatus } from './appStatus.ts';
import { DeveloperOptions, MemoryMonitor } from './developerOptions.ts';
import { Feedback } from './feedback.ts';
import { LocalAuth, type PinView } from './localAuth.ts';
import { exportLog } from './logExport.ts';
import { PreferenceSwitch } from './settingChoices.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import './styles.css';

/** The build creates this file. */
const licencesPath = '/licences.txt';

/** Licenses of third-party software in the app. They are loaded when the user opens them. */
class SoftwareLicences {
  readonly text = observable('');
  readonly hasFailed = observable(false);

  readonly read = async ({ currentTarget }: Event): Promise<void> => {
    // Closing the element, or opening it once the text is there, loads nothing. After a failure
    // the text is still empty, so the next opening tries again.
    if (!(currentTarget instanceof HTMLDetailsElement) || !currentTarget.open || this.text.value) return;
    this.hasFailed.value = false;
    try {
      const response = await fetch(licencesPath);
      // `fetch` also resolves for answers such as 404. Without this check the error page would be
      // shown as the licenses, and kept.
      if (!response.ok) throw new Error(`${licencesPath} returned ${response.status}`);
      this.text.value = await response.text();
    } catch (error) {
      this.hasFailed.value = true;
      log.VKCoreLogger.getLogger().error('settings: licences', error);
    }
  };
}

/**
 * Sends the pending changes that the server accepts now, and discards the rest. The user has been warned about that.
 */
async function emptyQueue(): Promise<void> {
  // Sending must finish before the deletion, which would otherwise discard changes that the server
  // could still have taken.
  await state.store.dispatch(actions.processPendingTransactionQ());
  await state.store.dispatch(actions.deleteAllPTQTransactions());
}

/** Deletes the user and all their data from the phone, and starts the login as in a new app. */
async function forgetUser(): Promise<void> {
  // Comes first, while the data that the pending changes belong to is still on the phone.
  await emptyQueue();
  if (util.Utility.isOnDevice()) await util.Utility.syncAndFlushAll();
  await resetApp([]);
  await (await offline.PersistenceManager.getInstance()).discardParkedWrites();
  // `logout` logs its own failures, and opens the login anyway.
  await LoginService.getInstance()
    .logout(true)
    .catch(() => {});
}

type Section = 'general' | 'localNotifications' | 'system' | 'legal';
export type SettingsView = 'default' | 'loading' | Section | PinView;

/**
 * The names double as views, except "data_policy", which opens a web page and has no view of its
 * own.
 */
const sections = [
  { name: 'general', key: 'GENERAL', icon: 'person' },
  { name: 'localNotifications', key: 'LOCALNOTIFICATIONS', icon: 'bell' },
  { name: 'system', key: 'SYSTEM', icon: 'settings' },
  { name: 'legal', key: 'LEGAL', icon: 'file_doc' },
  { name: 'data_policy', key: 'DATA_POLICY', icon: 'lock' },
] as const;

const headerOf = (title: string, subtitle = '') => ({ primaryAction: { icon: 'chevron_left' }, title, subtitle });

/** Moves the focus to the title if the focused element was removed with the previous section. */
function keepFocus(): void {
  // When the focused element is removed, `body` becomes the active element. Any other active
  // element means that the focus is still in use and must not be moved.
  if (document.activeElement === document.body) document.querySelector<HTMLElement>('.settings h1')?.focus();
}

type ReminderProblem = 'NO_REMINDERS' | 'NO_REMINDERS_HERE' | 'REMINDERS_BLOCKED';

/**
 * The first problem found wins. If the company has turned reminders off and the platform has none
 * either, the answer is "NO_REMINDERS".
 */
async function findReminderProblem(): Promise<ReminderProblem | undefined> {
  const { localNotifications, permissions } = Runtime.current.platform;
  if (!(await util.Utility.isAppointmentLocalNotificiationEnabled())) return 'NO_REMINDERS';
  if (!localNotifications) return 'NO_REMINDERS_HERE';
  // Only "denied" counts as a problem. With any other state the switch is still offered.
  return (await permissions.check('notifications')) === 'denied' ? 'REMINDERS_BLOCKED' : undefined;
}

export default class SettingsViewModel implements ModuleViewModel {
  readonly translate = say;

  readonly selectedView = observable<SettingsView>('default');
  readonly slimHeaderProps = observable(headerOf(say('settings.SETTINGS')));
  readonly sections = sections.map(({ name, key, icon }) => ({ name, icon, label: say(`settings.${key}`) }));
  /** The license agreement. */
  readonly settingsEula = observable<{ readonly view: readonly Node[] }>({ view: [] });
  /** Description of the user's sign-in method. */
  readonly signInText = observable('');

  readonly #visit = new ScreenVisit(Constants.ROUTER_STATE_SETTINGS);
  /** Undefined while the core is still starting, for example right after the first sign-in. */
  readonly definition = this.#visit.observe(({ common }) => common.app);
  readonly status = new AppStatus();
  readonly software = new SoftwareLicences();
  /**
   * The PIN steps are views of this screen, so the sign-in settings get `#show` to move between
   * them.
   */
  readonly localAuth = new LocalAuth({ show: (view) => this.#show(view) });
  readonly developer = new DeveloperOptions();
  readonly feedback = new Feedback();
  readonly readOut = new PreferenceSwitch(Constants.PREFERENCE_BOT_READ_OUT, util.Utility.isBotEnabled, 'false');
  /** Why reminders can't be shown, whatever the user chooses. */
  readonly reminderProblem = observable<ReminderProblem | undefined>(undefined);
  readonly reminders = new PreferenceSwitch(
    Constants.PREFERENCE_LOCAL_NOTIF_APPT,
    async () => {
      // Runs as part of `read`, so the reason and `isOffered` come from the same check and can't
      // contradict each other.
      this.reminderProblem.value = await findReminderProblem();
      return this.reminderProblem.value === undefined;
    },
    'true',
    refreshAppointmentLocalNotifications,
  );
  readonly monitor = new MemoryMonitor();

  readonly exportLog = (): Promise<void> => {
    this.monitor.stop();
    return exportLog();
  };

  connected(): void {
    announce(`${say('settings.SETTINGS')} ${say('accessibility.page')}`);
    callPageElement('askCorvane', 'show');
    overrideBackButton(this.#visit, this.back);
    this.#visit.follow(
      ({ common }) => common.app,
      () => void this.#updateView(),
    );
  }

  dispose(): void {
    this.#visit.end();
    // Lets a change that is still waiting for a PIN come to an end, since nobody can enter one
    // after the screen has closed.
    this.localAuth.cancelChallenge();
    this.status.dispose();
  }

  readonly select = (_event: Event, { data }: { readonly data: Pick<(typeof sections)[number], 'name'> }): void =>
    void this.settingSelection(data.name);

  async settingSelection(name: Section | 'data_policy'): Promise<void> {
    logGesture(Constants.SETTING_SELECTION, name);
    if (name === 'data_policy') {
      open(PRIVACY_POLICY_END_POINT, '_blank', 'noopener');
      this.#show('default');
      return;
    }
    // Loading comes before showing, so the section doesn't appear with old values first. `#load`
    // catches failures, so the section opens even if its data is missing.
    await this.#load(name);
    this.#show(name);
  }

  /** Updates the visible section, since the company's settings may arrive while the user is looking at it. */
  async #updateView(): Promise<void> {
    const view = this.selectedView.peek();
    // Reloads without `#show`, which would scroll to the top and could move the focus while the
    // user is reading. Other views are left alone.
    if (view === 'general' || view === 'localNotifications') await this.#load(view);
  }

  readonly back = (): void => {
    const view = this.selectedView.value;
    if (view === 'default') {
      handleNavigation(Constants.NAVIGATION_ACTION_BACK, undefined, undefined, Constants.SETTINGS_CLOSE);
      return;
    }
    logGesture(Constants.SETTINGS_BACK);
    // From the second entry of a new PIN the user returns to the first, and the challenge stays
    // open. From "setPin" or "loginPin" the challenge itself is cancelled, and the local sign-in
    // then chooses the view to return to.
    if (view === 'confirmPin') this.#show('setPin');
    else if (view === 'setPin' || view === 'loginPin') this.localAuth.cancelChallenge();
    else this.#show('default');
  };

  readonly submitAppRating = (): void => {
    this.feedback.submit();
    this.#show('default');
  };

  /** Asks for confirmation if the user couldn't sign in again, or has pending changes. */
  readonly logout = (): void => {
    const unsent = countPendingRecords();
    // Both reasons can apply. Offline with two unsent records, the message is the offline sentence
    // followed by the one about 2 records. The demo mode skips the offline reason, but not the one
    // about unsent records.
    const reasons = [
      ...(util.Utility.isOffline() && !util.Utility.isInDemoMode() ? [say('settings.SIGN_OUT_OFFLINE')] : []),
      ...(unsent > 0 ? [say('settings.SIGN_OUT_UNSENT', unsent)] : []),
    ];
    if (reasons.length === 0) {
      void this.#signOut();
      return;
    }
    showConfirm({
      title: say('settings.SIGN_OUT_TITLE'),
      message: reasons.join(' '),
      items: [
        { id: 'no', label: say('settings.SIGN_OUT_STAY') },
        { id: 'yes', label: say('settings.SIGN_OUT') },
      ],
      callback: (choice) => {
        // Closing the dialog without a choice counts as staying signed in.
        if (choice?.id === 'yes') void this.#signOut();
      },
    });
  };

  async #signOut(): Promise<void> {
    this.#show('loading');
    logGesture(Constants.LOGOUT_ACTION);
    try {
      // The demo mode has to be left before the logout. If that fails, the method returns without
      // logging out, so the user can try again from the list.
      if (util.Utility.isInDemoMode()) await util.Utility.exitDemoMode();
    } catch (error) {
      log.VKCoreLogger.getLogger().error('settings: exitDemoMode', error);
      this.#show('default');
      showAlert({ message: say('settings.DEMO_STAYS') });
      return;
    }
    try {
      await LoginService.getInstance().logout(true);
    } catch (error) {
      // Data that can't be deleted now still belongs to this user. It is deleted when somebody else signs in.
      log.VKCoreLogger.getLogger().error('settings: logout', errorCodeOf(error));
    }
  }

  readonly reset = (): void => {
    logGesture(Constants.RESET_ACTION);
    showConfirm({
      title: say('settings.RESET_APP_TITLE'),
      message: say('settings.RESET_APP_CONFIRMATION'),
      items: [
        { id: 'yes', label: say('labels.CONFIRM_YES') },
        { id: 'no', label: say('labels.CONFIRM_NO') },
      ],
      callback: (choice) => {
        if (choice?.id === 'yes') void this.#reset();
        else logGesture(Constants.RESET_CANCEL);
      },
    });
  };

  async #reset(): Promise<void> {
    logGesture(Constants.RESET_CONFIRM);
    try {
      // Removing the PIN and biometric sign-in asks for the PIN, so this also confirms that the
      // user may reset the app. Nothing else has been deleted at this point.
      await this.localAuth.forget();
    } catch (error) {
      const code = errorCodeOf(error);
      this.#show('default');
      if (code === VKErrors.AUTH_FAILED) this.localAuth.showTooManyAttempts();
      // A failed or cancelled PIN stops the reset. Any other error is logged, and the reset goes
      // on, so a defect in the local sign-in can't keep the user from resetting the app.
      if (code === VKErrors.AUTH_FAILED || code === VKErrors.AUTH_CANCELLED) return;
      log.VKCoreLogger.getLogger().error('settings: reset', code);
    }
    this.#show('loading');
    try {
      await forgetUser();
    } catch (error) {
      log.VKCoreLogger.getLogger().error('settings: reset', error);
      this.#show('default');
      showAlert({ message: say('settings.RESET_FAILED') });
    }
  }

  /**
   * Never rejects, so callers can show the section or ignore the promise without handling errors
   * themselves.
   */
  async #load(section: Section): Promise<void> {
    try {
      await this.#loadOrThrow(section);
    } catch (error) {
      log.VKCoreLogger.getLogger().error(`settings: Failed to load the section "${section}": `, error);
    }
  }

  async #loadOrThrow(section: Section): Promise<void> {
    if (section === 'legal') this.settingsEula.value = { view: createLicence() };
    else if (section === 'general') await Promise.all([this.readOut.read(), this.feedback.read()]);
    else if (section === 'localNotifications') await this.reminders.read();
    else await this._initializeSystemSettings();
  }

  async _initializeSystemSettings(): Promise<void> {
    this.status.refresh();
    const preferences = services.UserPreferencesProvider.getInstance();
    const environment = parseEnvironment(await preferences.getPreference(Constants.USER_ENVIRONMENT_DETAILS));
    // Without stored details of the environment, the text describes the basic sign-in.
    this.signInText.value = say(environment?.hostSSO ? 'settings.SIGN_IN_COMPANY' : 'settings.SIGN_IN_BASIC');
    await this.localAuth.read();
  }

  #show(view: SettingsView): void {
    this.selectedView.value = view;
    scrollTo(0, 0);
    // Waits for the next frame, so that the page can replace the old section before the focus is
    // checked.
    requestAnimationFrame(keepFocus);
    // PIN steps and "loading" match neither branch and keep the previous header. A PIN step opened
    // from "system", for example, still has the title of that section.
    const section = sections.find(({ name }) => name === view);
    if (section) {
      this.slimHeaderProps.value = headerOf(say(`settings.${section.key}`), say('settings.SETTINGS'));
    } else if (view === 'default') {
      this.slimHeaderProps.value = headerOf(say('settings.SETTINGS'));
    }
  }
}
