import { ChatService } from '../core/chatService.ts';
import type { AttachmentUpload, ChatPlatform, SpeechRecognition } from '../core/services.ts';
import { AuthTokenService, type TokenGenerator } from '../core/token.ts';
import { WebCore } from '../core/webCore.ts';
import type { MergedSettings } from './settings.ts';

/** What the host supplies besides its settings. */
export interface ChatServices {
  /** Required by `clientAuthEnabled`. */
  readonly tokenGenerator?: TokenGenerator;
  readonly recognition?: SpeechRecognition;
  readonly uploads?: AttachmentUpload;
}

export function createCore(settings: MergedSettings, platform: ChatPlatform, services: ChatServices): WebCore {
  const { URI, channelId, userId, channel, enableSecureConnection: isTLS } = settings;
  const authService = settings.clientAuthEnabled && services.tokenGenerator ? new AuthTokenService() : undefined;
  if (services.tokenGenerator) authService?.setFetch(services.tokenGenerator);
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
  const uploads = settings.enableAttachment ? services.uploads : undefined;
  const speaker = settings.enableBotAudioResponse ? settings.ttsService : undefined;
  return new WebCore(chat, { recognition: services.recognition, uploads, speaker }, platform);
}
