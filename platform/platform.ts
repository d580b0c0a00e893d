import type { AddressBook } from './addressBook.ts';
import type { AppLife } from './appLife.ts';
import type { Calendars } from './calendars.ts';
import type { Camera } from './camera.ts';
import type { Clipboard } from './clipboard.ts';
import type { Databases } from './databases/index.ts';
import type { Device } from './device.ts';
import type { DocumentDatabases } from './documents/index.ts';
import type { FileOpener } from './files/fileOpener.ts';
import type { FileUrls } from './files/fileUrls.ts';
import type { Files } from './files/index.ts';
import type { Geolocation } from './geolocation.ts';
import type { Http } from './http/index.ts';
import type { IdentityFlows } from './identity/index.ts';
import type { IncomingShares } from './incomingShares.ts';
import type { Keyboard } from './keyboard.ts';
import type { Links } from './links.ts';
import type { LocalNotifications } from './localNotifications.ts';
import type { Management } from './management.ts';
import type { Network } from './network.ts';
import type { Permissions } from './permissions.ts';
import type { Push } from './push.ts';
import type { ShareSheet } from './shareSheet.ts';
import type { Sockets } from './sockets.ts';
import type { Speech } from './speech/index.ts';
import type { Microphone } from './speech/microphone.ts';
import type { SoundRecorder } from './speech/soundRecorder.ts';
import type { Keychain } from './storage/keychain.ts';
import type { KeyValueStore } from './storage/keyValue.ts';
import type { Tabs } from './tabs.ts';

/** Everything that a phone offers. The app has no other access to the outside world. */
export interface Platform {
  /** Undefined in browsers. */
  readonly addressBook: AddressBook | undefined;
  readonly appLife: AppLife;
  /** Undefined in browsers. */
  readonly calendars: Calendars | undefined;
  readonly camera: Camera;
  readonly clipboard: Clipboard;
  readonly databases: Databases;
  readonly device: Device;
  readonly documents: DocumentDatabases;
  /** Undefined in browsers, which save files for the user to open. */
  readonly fileOpener: FileOpener | undefined;
  readonly files: Files;
  readonly fileUrls: FileUrls;
  readonly geolocation: Geolocation;
  readonly http: Http;
  readonly identity: IdentityFlows;
  /** Undefined in browsers. */
  readonly incomingShares: IncomingShares | undefined;
  /** Defined only on iOS, where the app decides how the page makes room for the keyboard. */
  readonly keyboard: Keyboard | undefined;
  readonly keychain: Keychain;
  readonly links: Links;
  /** Undefined in browsers. */
  readonly localNotifications: LocalNotifications | undefined;
  /** Stored until it's cleared. */
  readonly localStore: KeyValueStore;
  /** Undefined in browsers. */
  readonly management: Management | undefined;
  /** Undefined on pages without a secure connection. */
  readonly microphone: Microphone | undefined;
  readonly network: Network;
  readonly permissions: Permissions;
  /** Undefined in browsers. */
  readonly push: Push | undefined;
  /** Stored until the page's session ends. */
  readonly sessionStore: KeyValueStore;
  /** Undefined in most desktop browsers. */
  readonly shareSheet: ShareSheet | undefined;
  readonly sockets: Sockets;
  readonly soundRecorder: SoundRecorder;
  /** Undefined in the few browsers that can't speak. */
  readonly speech: Speech | undefined;
  /** Undefined on phones, where the app runs only once. */
  readonly tabs: Tabs | undefined;
}
