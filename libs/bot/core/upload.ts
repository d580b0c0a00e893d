/*
 * Sends a file to the chat server as a multipart form and returns the type and URL that the server
 * assigns to it. An upload checks the size, gets a token if an authentication service is set,
 * posts the form, and then validates the answer. The server's address has to be set before the
 * first upload, and is shared by the uploads that follow.
 */
import { HttpError, type HttpResponse, type Platform } from 'platform';
import { Constants } from '../constants.ts';
import { type CoreError, coreError } from './errors.ts';
import { isObject } from './messages.ts';
import type { AttachmentUpload, ServiceAddress, UploadedFile, UploadOptions } from './services.ts';
import type { AuthTokenService } from './token.ts';
import { buildURL } from './urls.ts';

const { ATTACHMENT_HEADER: header, ATTACHMENT_MAX_SIZE: maxSize } = Constants;

/**
 * Statuses that aren't listed here become "UploadNetworkFail", as does a 200 with an unexpected
 * body.
 */
const errorsByStatus = new Map<number, CoreError>([
  [413, 'UploadMaxSize'],
  [415, 'UploadBadFile'],
]);

const isUploadedFile = (data: unknown): data is UploadedFile =>
  isObject(data) && typeof data.type === 'string' && typeof data.url === 'string';

export interface UploadSecurity {
  /** Undefined when the server requires no token. */
  readonly authService?: AuthTokenService | undefined;
  /** Whether opening the files requires a token. */
  readonly isProtected?: boolean;
}

export class AttachmentUploadService implements AttachmentUpload {
  #address: ServiceAddress | undefined;

  constructor(
    private readonly platform: Pick<Platform, 'http'>,
    private readonly security: UploadSecurity = {},
  ) {}

  setAddress(address: ServiceAddress): void {
    this.#address = address;
  }

  /**
   * The size is checked first, so an empty or oversized file costs neither a token nor a request.
   * A file of exactly `maxSize` bytes passes.
   */
  async upload(file: File, { signal }: UploadOptions = {}): Promise<UploadedFile> {
    if (file.size === 0) throw coreError('UploadZeroSize');
    if (file.size > maxSize) throw coreError('UploadMaxSize');
    const token = await this.security.authService?.get();
    const { status, data } = await this.#send(file, token?.token, signal);
    if (status === 200 && isUploadedFile(data)) return data;
    throw coreError(errorsByStatus.get(status) ?? 'UploadNetworkFail', `The server answered with ${status}`);
  }

  async #send(file: File, token: string | undefined, signal: AbortSignal | undefined): Promise<HttpResponse> {
    // Read after the token has arrived, so an address set in the meantime is already used.
    const { URI = '', isTLS = true, channelId, userId } = this.#address ?? {};
    const form = new FormData();
    form.append('attachment', file, encodeURI(file.name));
    try {
      // The `await` is needed: without it, a rejected request would bypass the `catch` below.
      return await this.platform.http.request({
        method: 'POST',
        url: buildURL(isTLS ? 'https://' : 'http://', URI, { channelId, userId }, '/chat/v1/attachments'),
        headers: { [header.FILE_SIZE]: `${file.size}`, ...(token && this.#credentials(token)) },
        data: form,
        ...(signal && { signal }),
      });
    } catch (error) {
      // Other errors pass through unchanged, so that they aren't mistaken for network failures.
      if (error instanceof HttpError) throw coreError('UploadNetworkFail', error);
      throw error;
    }
  }

  /**
   * Called only if there is a token, so `isProtected` has no effect on uploads without one.
   */
  #credentials(token: string): Readonly<Record<string, string>> {
    const authorization = { [header.AUTHORIZATION]: `Bearer ${token}` };
    if (!this.security.isProtected) return authorization;
    return { ...authorization, [header.FILE_IS_PROTECTED]: 'True', [header.FILE_AUTH_TYPE]: 'ChannelClientAuth' };
  }
}
