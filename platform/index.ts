export type { AddressBook, AddressBookPerson } from './addressBook.ts';
export type { AppLife, AppLifeEvents } from './appLife.ts';
export { type BrowserPlatformOptions, createBrowserPlatform } from './browser.ts';
export type { CalendarEvent, Calendars, DeviceCalendar } from './calendars.ts';
export type { Camera, Photo, PhotoOptions } from './camera.ts';
export type { Clipboard } from './clipboard.ts';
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
} from './databases.ts';
export type { Device, DevicePlatform, MemoryUse } from './device.ts';
export {
  DocumentConflictError,
  type DocumentDatabase,
  type DocumentDatabases,
  type DocumentEntry,
  type DocumentRange,
  type Json,
  type StoredDocument,
} from './documents.ts';
export { isLongNumber, parseExactly } from './exactJson.ts';
export type { FileOpener } from './fileOpener.ts';
export {
  type FileContent,
  type FileEntry,
  FileError,
  type FileErrorCode,
  type FilePlace,
  type FileStat,
  type Files,
  type FolderRoot,
} from './files.ts';
export type { FileUrls } from './fileUrls.ts';
export { foldText } from './foldText.ts';
export type { Geolocation, Position } from './geolocation.ts';
export {
  type Http,
  HttpError,
  type HttpMethod,
  type HttpRequest,
  type HttpResponse,
  type HttpResponseType,
} from './http.ts';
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
} from './identity.ts';
export type { IncomingShare, IncomingShares, SharedItem } from './incomingShares.ts';
export type { Keyboard } from './keyboard.ts';
export type { Keychain } from './keychain.ts';
export type { KeyValueStore } from './keyValue.ts';
export type { Links } from './links.ts';
export type { LocalNotification, LocalNotifications } from './localNotifications.ts';
export type { Management, ScreenPrivacyAction } from './management.ts';
export type { FrequencyAnalyser, Microphone, MicrophoneEvents, OpenMicrophone } from './microphone.ts';
export type { ConnectionType, Network, NetworkState } from './network.ts';
export type { PermissionName, PermissionState, Permissions } from './permissions.ts';
export type { Platform } from './platform.ts';
export type { Push, PushEvents, PushMessage } from './push.ts';
export type { SharedContent, SharedMail, ShareSheet } from './shareSheet.ts';
export {
  brokenLine,
  type Socket,
  type SocketClose,
  type SocketData,
  type SocketEvents,
  type Sockets,
} from './sockets.ts';
export type { SoundRecorder, SoundRecording } from './soundRecorder.ts';
export type { Speaker, Speech, SpeechVoice, SpokenText } from './speech.ts';
export { createTurns } from './turns.ts';
