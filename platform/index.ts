export type { AddressBook, AddressBookPerson } from './addressBook.ts';
export type { AppLife, AppLifeEvents } from './appLife.ts';
export { type BrowserPlatformOptions, createBrowserPlatform } from './browser.ts';
export type { CalendarEvent, Calendars, DeviceCalendar } from './calendars.ts';
export type { Camera, Photo, PhotoOptions } from './camera.ts';
export type { Clipboard } from './clipboard.ts';
export { foldSearchedText, foldText } from './databases/foldText.ts';
export {
  type Database,
  DatabaseError,
  type DatabaseErrorCode,
  type DatabaseOptions,
  type Databases,
  type SqlResult,
  type SqlRow,
  type SqlTransaction,
  type SqlValue,
} from './databases/index.ts';
export type { Device, DevicePlatform, MemoryUse } from './device.ts';
export {
  DocumentConflictError,
  type DocumentDatabase,
  type DocumentDatabases,
  type DocumentEntry,
  type DocumentRange,
  type Json,
  type StoredDocument,
} from './documents/index.ts';
export type { FileOpener } from './files/fileOpener.ts';
export type { FileUrls } from './files/fileUrls.ts';
export {
  type FileContent,
  type FileEntry,
  FileError,
  type FileErrorCode,
  type FilePlace,
  type FileStat,
  type Files,
  type FolderRoot,
} from './files/index.ts';
export type { Geolocation, Position } from './geolocation.ts';
export { isLongNumber, parseExactly } from './http/exactJson.ts';
export {
  type Http,
  HttpError,
  type HttpMethod,
  type HttpRequest,
  type HttpResponse,
  type HttpResponseType,
} from './http/index.ts';
export {
  type BasicAuthProperties,
  type BasicChallenge,
  type BasicChallengeCallback,
  type ChallengeHandler,
  type FederatedAuthProperties,
  IdentityError,
  type IdentityFlow,
  type IdentityFlows,
  type IdentityHeaders,
  type LocalAuthenticators,
  type LocalAuthProperties,
  type LocalIdentityFlow,
  type OAuthProperties,
  type PinAnswer,
  type PinChallenge,
  type PinChallengeCallback,
} from './identity/index.ts';
export type { IncomingShare, IncomingShares, SharedItem } from './incomingShares.ts';
export type { Keyboard } from './keyboard.ts';
export type { Links } from './links.ts';
export type { LocalNotification, LocalNotifications } from './localNotifications.ts';
export type { Management, ScreenPrivacyAction } from './management.ts';
export type { ConnectionType, Network, NetworkState } from './network.ts';
export type { PermissionName, PermissionState, Permissions } from './permissions.ts';
export type { Platform } from './platform.ts';
export type { Push, PushEvents, PushMessage } from './push.ts';
export type { SharedContent, SharedMail, ShareSheet } from './shareSheet.ts';
export {
  abnormalCloseCode,
  type Socket,
  type SocketClose,
  type SocketData,
  type SocketEvents,
  type Sockets,
} from './sockets.ts';
export type { Speaker, Speech, SpeechVoice, SpokenText } from './speech/index.ts';
export type { FrequencyAnalyser, Microphone, MicrophoneEvents, OpenMicrophone } from './speech/microphone.ts';
export type { SoundRecorder, SoundRecording } from './speech/soundRecorder.ts';
export type { Keychain } from './storage/keychain.ts';
export type { KeyValueStore } from './storage/keyValue.ts';
export type { Tabs } from './tabs.ts';
export { createTaskQueue } from './taskQueue.ts';
