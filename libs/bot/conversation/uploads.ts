/*
 * Checks the size of a file, sends it through the core and adds the resulting message to the
 * conversation. Meanwhile the window shows the upload under a generated id. Success, failure and a
 * lost connection can each end an upload, and whichever comes first removes its id from the
 * pending map, so the window gets a single `endUpload` for it.
 */
import { BYTE_MULTIPLIER, Constants, SDK_VERSION } from '../constants.ts';
import { MAX_MB } from '../core/attachments.ts';
import type { ChatMessage } from '../core/messages.ts';
import { ConnectionState } from '../core/transport.ts';
import type { WebCore } from '../core/webCore.ts';
import type { Conversation } from './conversation.ts';
import type { LanguageSelection } from './language.ts';
import type { ConversationRenderer } from './renderer.ts';

export interface UploadParts {
  readonly core: WebCore;
  readonly conversation: Pick<Conversation, 'addSent'>;
  readonly language: Pick<LanguageSelection, 'strings'>;
  readonly renderer: ConversationRenderer;
}

/**
 * Whole numbers are written without decimals, others with three: a limit of 1536 bytes is shown as
 * 0.001.
 */
const inMegabytes = (bytes: number) => {
  const size = bytes / BYTE_MULTIPLIER ** 2;
  return Number.isInteger(size) ? `${size}` : size.toFixed(3);
};

const nameOf = (error: unknown) => (error instanceof Error ? error.message : '');

/**
 * Returns a copy and leaves the core's message unchanged. Messages without an attachment are
 * returned as they are.
 */
function withTitle(message: ChatMessage, title: string): ChatMessage {
  const { messagePayload: payload } = message;
  if (payload.type !== 'attachment') return message;
  return { ...message, messagePayload: { ...payload, attachment: { ...payload.attachment, title } } };
}

/** Uploads files to the assistant. The chat window shows each upload until its message replaces it. */
export class Uploads {
  /** Names of the files that are being uploaded, by the id under which they are shown. */
  readonly #pending = new Map<string, string>();
  #uploadCount = 0;

  constructor(private readonly parts: UploadParts) {
    // Each state other than `Open` ends all pending uploads without a description.
    // `sendAttachment` may still settle later. The window then isn't told again, but a late
    // success still adds its message.
    parts.core.on('state', (state) => {
      if (state === ConnectionState.Open) return;
      for (const id of [...this.#pending.keys()]) this.#fail(id, '');
    });
  }

  /** `maxSize` is in bytes. Rejects with the text that the user sees, or with an error named by `CoreError`. */
  async upload(file: File, maxSize: number = Constants.ATTACHMENT_MAX_SIZE): Promise<ChatMessage> {
    const { core, conversation, renderer } = this.parts;
    core.cancelTTS();
    renderer.prepareToSend();
    const id = `upload-${++this.#uploadCount}`;
    // Must come before the size check, because `#fail` takes the file name from this map and does
    // nothing for an unknown id.
    this.#pending.set(id, file.name);
    renderer.showUpload(id, file.name);
    const problem = this.#findProblem(file, maxSize);
    if (problem) {
      this.#fail(id, problem);
      throw new Error(problem);
    }
    try {
      const sent = await core.sendAttachment(file, { sdkMetadata: { version: SDK_VERSION } });
      // `delete` returns false if a connection change has already ended this upload.
      if (this.#pending.delete(id)) renderer.endUpload(id);
      // The server doesn't need a title, but the user recognizes the file by its name.
      const message = withTitle(sent, file.name);
      conversation.addSent(message);
      return message;
    } catch (error) {
      // The window gets a readable explanation, while the caller gets the original error.
      this.#fail(id, this.#explain(nameOf(error)));
      throw error;
    }
  }

  #findProblem({ size }: File, maxSize: number): string | undefined {
    const { uploadFileSizeLimitExceeded: tooLarge, uploadFileSizeZeroByte: empty } = this.parts.language.strings;
    // A file of exactly `maxSize` bytes is accepted. With a limit of 1536, the first size refused
    // is 1537.
    if (size > maxSize) return tooLarge.replace('{0}', inMegabytes(maxSize));
    return size === 0 ? empty : undefined;
  }

  #explain(error: string): string {
    const { strings } = this.parts.language;
    if (error === 'UploadMaxSize') return strings.uploadFileSizeLimitExceeded.replace('{0}', `${MAX_MB}`);
    if (error === 'UploadZeroSize') return strings.uploadFileSizeZeroByte;
    // For other errors the description is empty, and the window shows only the title saying that
    // the upload failed.
    return error === 'UploadBadFile' ? strings.uploadUnsupportedFileType : '';
  }

  #fail(id: string, description: string): void {
    const fileName = this.#pending.get(id);
    if (fileName === undefined) return;
    this.#pending.delete(id);
    const { language, renderer } = this.parts;
    renderer.endUpload(id, { title: `${fileName} - ${language.strings.uploadFailed}`, description });
  }
}
