/*
 * Puts the simulated parts together into one platform and gives the test the handles to steer it.
 * State has two lifetimes. Controls and storages are created once with the phone; a `Run` and the
 * wrappers around it are created by each `start`. A test acts on a control, and the current
 * wrappers carry the effect to the app. In the other direction, the app's calls go through a
 * wrapper to the same control or storage. One `Faults` object is shared by all runs, while `kill`
 * concerns the current run alone.
 */
import type { Device } from '../device.ts';
import { BrowserFileUrls } from '../files/fileUrls.ts';
import type { Platform } from '../platform.ts';
import { AddressBookControl, SimulatedAddressBook } from './addressBook.ts';
import { AppLifeControl, SimulatedAppLife } from './appLife.ts';
import { CalendarsStorage, SimulatedCalendars } from './calendars.ts';
import { CameraControl, SimulatedCamera } from './camera.ts';
import { ClipboardStorage, SimulatedClipboard } from './clipboard.ts';
import { DatabasesStorage, SimulatedDatabases } from './databases.ts';
import { DocumentsStorage, SimulatedDocuments } from './documents.ts';
import { Faults, type Operation, Statements } from './faults.ts';
import { FileOpenerControl, SimulatedFileOpener } from './fileOpener.ts';
import { FilesStorage, SimulatedFiles } from './files.ts';
import { SimulatedFileUrls } from './fileUrls.ts';
import { GeolocationControl, SimulatedGeolocation } from './geolocation.ts';
import { HttpControl, SimulatedHttp } from './http.ts';
import { IdentityControl, SimulatedIdentity } from './identity.ts';
import { IncomingSharesControl, SimulatedIncomingShares } from './incomingShares.ts';
import { SimulatedKeyboard } from './keyboard.ts';
import { KeychainStorage, SimulatedKeychain } from './keychain.ts';
import { KeyValueStorage, SimulatedKeyValueStore } from './keyValue.ts';
import { LinksControl, SimulatedLinks } from './links.ts';
import { LocalNotificationsControl, SimulatedLocalNotifications } from './localNotifications.ts';
import { ManagementControl, SimulatedManagement } from './management.ts';
import { MicrophoneControl, SimulatedMicrophone } from './microphone.ts';
import { NetworkControl, SimulatedNetwork } from './network.ts';
import { PermissionsControl, SimulatedPermissions } from './permissions.ts';
import { PushControl, SimulatedPush } from './push.ts';
import type { RoomControl } from './room.ts';
import { Run } from './run.ts';
import { ShareSheetControl, SimulatedShareSheet } from './shareSheet.ts';
import { SimulatedSockets, SocketsControl } from './sockets.ts';
import { SimulatedSoundRecorder } from './soundRecorder.ts';
import { SimulatedSpeech, SpeechControl } from './speech.ts';

/**
 * Whatever is left out gets the constructor's default. `locale` stands in for the device's list of
 * locales.
 */
export interface SimulatedPhoneOptions extends Partial<Omit<Device, 'locales' | 'memory'>> {
  /** The user's language, such as "de-DE". */
  readonly locale?: string;
}

/**
 * A phone for tests, in Node and in browsers. It owns everything that outlives a run of the app, and is controlled by
 * the test:
 *
 *     const phone = new SimulatedPhone({ locale: 'de-DE', timeZone: 'Europe/Berlin' });
 *     const runtime = new Runtime(await phone.start()).start();
 *     phone.network.goOffline();
 *     phone.fail('files.write', new FileError('no-room', 'The device is full'));
 *     phone.room.fillUp();
 *     phone.kill();
 *     const next = new Runtime(await phone.start()).start(); // finds the data that the first one stored
 */
export class SimulatedPhone {
  /**
   * These are public, because tests set them and read from them. They must never be replaced
   * between runs: wrappers of the current run hold references to them.
   */
  readonly addressBook = new AddressBookControl();
  readonly appLife = new AppLifeControl();
  readonly calendars = new CalendarsStorage();
  readonly camera = new CameraControl();
  readonly clipboard = new ClipboardStorage();
  readonly fileOpener = new FileOpenerControl();
  readonly geolocation = new GeolocationControl();
  readonly http = new HttpControl();
  readonly identity = new IdentityControl();
  readonly incomingShares = new IncomingSharesControl();
  /**
   * Serves both sides: the test reads its mode, and the app gets this very object. It isn't tied
   * to a run, so the mode stays as set after a restart.
   */
  readonly keyboard = new SimulatedKeyboard();
  readonly links = new LinksControl();
  readonly localNotifications = new LocalNotificationsControl();
  readonly management = new ManagementControl();
  readonly microphone = new MicrophoneControl();
  readonly network = new NetworkControl();
  readonly permissions = new PermissionsControl();
  readonly push = new PushControl();
  readonly shareSheet = new ShareSheetControl();
  readonly sockets = new SocketsControl();
  readonly speech = new SpeechControl();

  /**
   * Private, because tests should see stored data as the app does, through the platform of a run.
   */
  readonly #databases = new DatabasesStorage();
  readonly #documents = new DocumentsStorage();
  readonly #files = new FilesStorage();
  readonly #keychain = new KeychainStorage();
  readonly #localStore = new KeyValueStorage();
  readonly #device: Device;
  /**
   * Shared by all runs, so a failure that is requested before `start` also strikes the run that
   * follows, and a full phone stays full after a restart.
   */
  readonly #faults = new Faults();

  /**
   * Exists before the first `start`, so that `kill` and `killed` work at any time. No platform is
   * attached to it.
   */
  #run = new Run();
  /**
   * Must stay below `#run` and `#faults`, since fields are initialized in order and this one reads
   * both.
   */
  #statements = new Statements(this.#run, this.#faults);

  /**
   * Given properties replace the defaults: `{ platform: 'ios', locale: 'de-DE' }` changes the
   * platform, keeps the time zone "UTC" and yields the locales `['de-DE']`. The UUID is chosen
   * once, so it stays the same across restarts.
   */
  constructor({ locale = 'en-US', ...deviceInfo }: SimulatedPhoneOptions = {}) {
    this.#device = {
      uuid: crypto.randomUUID(),
      model: 'Simulated phone',
      manufacturer: 'Corvane',
      platform: 'android',
      virtual: false,
      version: '15',
      timeZone: 'UTC',
      ...deviceInfo,
      locales: [locale],
      memory: async () => undefined,
    };
  }

  /** Ends the current run of the app, and starts the next one on the same storage. */
  async start(): Promise<Platform> {
    // The old run has to end first, so that two runs never work on the same storage. Since nothing
    // is awaited in this method, the switch is complete as soon as the call returns its promise.
    this.kill();
    // Drops the cookies that last for a session, as closing the app does. The others stay for the
    // next run.
    this.http.cookies.endSession();
    const run = new Run();
    // Counts the statements of this run alone. A kill that was planned for the previous run is
    // therefore forgotten.
    const statements = new Statements(run, this.#faults);
    // Created ahead of the platform, because the sound recorder must write to the same files that
    // the app reads.
    const files = new SimulatedFiles(this.#files, run, this.#faults);
    const fileUrls = this.#device.platform === 'web' ? new BrowserFileUrls() : new SimulatedFileUrls();
    // Also passed to the identity part, so sign-in requests fail offline and share the cookies of
    // the app's other requests.
    const http = new SimulatedHttp(this.http, this.network, run, this.#faults);
    const keychain = new SimulatedKeychain(this.#keychain, run, this.#faults);
    // From here on, `kill` and `killed` refer to the new run.
    this.#run = run;
    this.#statements = statements;
    // Parts that are undefined tell the app that the device lacks them. On "web" these include the
    // address book, calendars and push; the keyboard exists on "ios" alone. The session store gets
    // new storage here, which is why it is empty after a restart, while the local store reuses the
    // phone's.
    return {
      addressBook: this.#device.platform === 'web' ? undefined : new SimulatedAddressBook(this.addressBook, run),
      appLife: new SimulatedAppLife(this.appLife, run),
      calendars: this.#device.platform === 'web' ? undefined : new SimulatedCalendars(this.calendars, run),
      camera: new SimulatedCamera(this.camera, run),
      clipboard: new SimulatedClipboard(this.clipboard, run, this.#faults),
      databases: new SimulatedDatabases(this.#databases, run, statements),
      device: this.#device,
      documents: new SimulatedDocuments(this.#documents, run),
      fileOpener: this.#device.platform === 'web' ? undefined : new SimulatedFileOpener(this.fileOpener, run),
      files,
      fileUrls,
      geolocation: new SimulatedGeolocation(this.geolocation, run),
      http,
      identity: new SimulatedIdentity(this.identity, run, this.http.cookies, http, keychain),
      incomingShares:
        this.#device.platform === 'web' ? undefined : new SimulatedIncomingShares(this.incomingShares, run),
      keyboard: this.#device.platform === 'ios' ? this.keyboard : undefined,
      keychain,
      links: new SimulatedLinks(this.links, run, this.#faults),
      localNotifications:
        this.#device.platform === 'web' ? undefined : new SimulatedLocalNotifications(this.localNotifications, run),
      localStore: new SimulatedKeyValueStore(this.#localStore, run),
      management: this.#device.platform === 'web' ? undefined : new SimulatedManagement(this.management, run),
      microphone: new SimulatedMicrophone(this.microphone, this.permissions, run),
      network: new SimulatedNetwork(this.network, run),
      permissions: new SimulatedPermissions(this.permissions, run),
      push: this.#device.platform === 'web' ? undefined : new SimulatedPush(this.push, run),
      sessionStore: new SimulatedKeyValueStore(new KeyValueStorage(), run),
      shareSheet: new SimulatedShareSheet(this.shareSheet, run, this.#faults),
      sockets: new SimulatedSockets(this.sockets, this.network, run),
      soundRecorder: new SimulatedSoundRecorder(files, fileUrls, run),
      speech: new SimulatedSpeech(this.speech, run),
      tabs: undefined,
    };
  }

  /**
   * The same object that the simulated operations consult, so filling it up affects files and
   * databases of the current run at once.
   */
  get room(): RoomControl {
    return this.#faults.room;
  }

  /** Makes the next call of an operation fail. If called twice, the next two calls fail. */
  fail(operation: Operation, error: Error): void {
    // Failures are kept per operation: one for "files.write" waits until the app writes a file,
    // whatever else it calls before.
    this.#faults.failNext(operation, error);
  }

  /**
   * Ends the run immediately, or at its `atStatement`th database statement from now on. An open transaction is rolled
   * back. The run's promises never settle, and its listeners are no longer called.
   */
  kill(atStatement?: number): void {
    // Without a number, the run ends before this call returns. With one, it goes on until the
    // database work reaches that statement, so `kill(2)` lets the first one through. If the app
    // never gets that far, the run isn't killed.
    if (atStatement === undefined) this.#run.kill();
    else this.#statements.killAt(atStatement);
  }

  /** Resolves when the run is killed. Tests can await this, since the run's own promises never settle. */
  get killed(): Promise<void> {
    // Taken when the property is read, so the promise belongs to the run of that moment. Read
    // after a restart, it waits for the end of the new run, not of the old one.
    const { ended } = this.#run;
    return new Promise((resolve) => {
      // A signal fires its event once. Without this check, a promise requested after the kill
      // would never resolve.
      if (ended.aborted) resolve();
      else ended.addEventListener('abort', () => resolve());
    });
  }
}
