/*
 * Assembles a client from its settings, the platform and the services supplied by the host. One
 * token service, if there is one, is shared by the chat and the built-in recognition and upload
 * services. The resulting core receives only the optional features that the settings turn on.
 */
import { ChatService } from '../core/chatService.ts';
import { coreError } from '../core/errors.ts';
import type { AttachmentUpload, ChatPlatform, SpeechRecognition } from '../core/services.ts';
import { SpeechRecognitionService } from '../core/speech/recognitionService.ts';
import { AuthTokenService, type TokenGenerator } from '../core/token.ts';
import { AttachmentUploadService } from '../core/upload.ts';
import { WebCore } from '../core/webCore.ts';
import type { MergedSettings } from './settings.ts';

/** Services supplied by the host. Without `recognition` or `uploads`, the client uses its own. */
export interface ChatServices {
  /** Required by `clientAuthEnabled`. */
  readonly tokenGenerator?: TokenGenerator;
  readonly recognition?: SpeechRecognition;
  readonly uploads?: AttachmentUpload;
}

export function createCore(settings: MergedSettings, platform: ChatPlatform, services: ChatServices): WebCore {
  const { URI, channelId, userId, channel, enableSecureConnection: isTLS } = settings;
  const { clientAuthEnabled, enableAttachmentSecurity: isProtected, ttsService } = settings;
  const shouldReadAloud = settings.enableBotAudioResponse;
  // Fails before anything is created, since there would be no voice to read answers with.
  if (shouldReadAloud && !ttsService && !platform.speech) throw coreError('TTSNoWebAPI');
  const authService = clientAuthEnabled && services.tokenGenerator ? new AuthTokenService() : undefined;
  if (services.tokenGenerator) authService?.setFetch(services.tokenGenerator);
  // The setting is in seconds, and the chat receives milliseconds: 5 becomes 5000.
  const chat = new ChatService(
    {
      address: { URI, channelId, userId, channel, isTLS },
      authService,
      isLongPoll: settings.enableLongPolling,
      retryInterval: settings.reconnectInterval * 1000,
      retryMaxAttempts: settings.reconnectMaxAttempts,
    },
    platform,
  );
  const { recognition = new SpeechRecognitionService(platform, authService) } = services;
  // Without `enableAttachment`, even uploads supplied by the host are withheld below, and
  // `sendAttachment` rejects with "UploadNotAvailable".
  const { uploads = new AttachmentUploadService(platform, { authService, isProtected }) } = services;
  // The speaker stays undefined if the host has no `ttsService`. `getTTSService` below then
  // creates the phone's own voice, and otherwise just returns the host's service.
  const core = new WebCore(
    chat,
    {
      recognition,
      uploads: settings.enableAttachment ? uploads : undefined,
      speaker: shouldReadAloud ? ttsService : undefined,
    },
    platform,
  );
  // Starts loading the phone's voices.
  if (shouldReadAloud) core.getTTSService();
  return core;
}
