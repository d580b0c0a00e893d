/*
 * Builds the content of a message with one attachment. The address first passes through withToken
 * and then decides the form: a video with a known player page goes to linkify, an image or
 * recording with a content address goes into a frame, and the rest becomes an icon. Frames with
 * media are finished later by events: loading adds the controls, and an error puts the icon in
 * place of the media. The side of the message decides whether a download link is offered.
 */
import { Constants } from '../../constants.ts';
import type { AttachmentPayload, AttachmentType } from '../../core/messages.ts';
import type { DOMUtil } from '../dom/domUtil.ts';
import { fillWithLink } from '../dom/fillLink.ts';
import type { BuiltInIcon } from '../dom/icons.ts';
import { MESSAGE_SIDE } from '../dom/messageFrames.ts';
import { getPlayerAddress } from '../dom/videos.ts';
import {
  type AttachmentFrame,
  createAttachmentFrame,
  createAttachmentIcon,
  createIconLink,
} from './attachmentFrame.ts';
import { MessageComponent } from './messageComponent.ts';
import { withToken } from './protectedAddress.ts';

/** Shows an image over the whole page. `opener` is an element of the window, and gets the focus back afterwards. */
function openImageViewer(util: DOMUtil, opener: HTMLElement, address: string, title: string): void {
  const viewer = util.createElement('dialog', ['image-preview-wrapper']);
  viewer.ariaLabel = title;
  const header = util.createDiv(['image-preview-header']);
  const close = util.createIconButton({
    css: ['image-preview-close'],
    icon: util.getIcon('close'),
    iconCss: ['image-preview-close-icon'],
    title: util.translations.imageViewerClose,
  });
  close.addEventListener('click', () => viewer.close());
  header.append(util.createDiv(['image-preview-title'], title), close);
  viewer.append(header, util.createImage(address, ['image-preview'], title));
  // Escape closes a modal dialog without the button. Both ways fire this event, so the cleanup
  // belongs here and not in the button's click handler.
  viewer.addEventListener('close', () => {
    viewer.remove();
    // The browser does this only if the user has pressed the button, not the image.
    opener.focus({ preventScroll: true });
  });
  // The window's colors are only defined inside the window.
  const root = opener.closest(`.${util.cssClass('wrapper')}`) ?? document.body;
  root.append(viewer);
  // The dialog must already be in the document, because showModal throws otherwise.
  viewer.showModal();
}

const icons: Readonly<Record<AttachmentType, BuiltInIcon>> = {
  audio: 'fileAudio',
  file: 'fileGeneric',
  image: 'fileImage',
  video: 'fileVideo',
};

/** Returns the title of an attachment, or the file name if it has none. */
export function titleOf(title: string | undefined, address: string): string {
  // For example, "files/My%20plan.pdf" without a title gives "My%20plan.pdf", which is then
  // decoded to "My plan.pdf". Without a slash, lastIndexOf returns -1, so the slice starts at 0
  // and keeps the whole address.
  const name = title || address.slice(address.lastIndexOf('/') + 1);
  try {
    return decodeURI(name);
  } catch {
    // decodeURI throws if a percent sign doesn't start a valid sequence, as in "100%.pdf". Such a
    // name is shown as it is.
    return name;
  }
}

/** Shows an image, a recording or a file. Attachments of unknown types are shown as files. */
export class AttachmentMessageComponent extends MessageComponent<AttachmentPayload> {
  protected createContent(): HTMLElement {
    const { attachment } = this.payload;
    const address = withToken(attachment.url, this.context.authToken, this.util.settings);
    // Only videos with a player page take this way. A video file from elsewhere has no player
    // address and continues to the frame below.
    if (attachment.type === 'video' && getPlayerAddress(address, this.util.settings.videoHub)) {
      const player = this.util.createElement('span');
      player.append(this.util.linkify(address, { emVideo: true }));
      return player;
    }
    // Uses the original URL, so nothing that withToken adds to the address can appear in the
    // title.
    const title = titleOf(attachment.title, attachment.url);
    const frame = createAttachmentFrame(this.util, title, this.hasActions());
    const source = this.util.contentAddress(address);
    if (source && attachment.type === 'image') this.#fillWithImage(frame, source, title);
    else if (source && (attachment.type === 'audio' || attachment.type === 'video')) {
      this.#fillWithPlayer(frame, attachment.type, source);
    } else {
      frame.placeholder.append(this.#createIcon());
      // Applies only to the type "file". An image or recording without a source keeps its link
      // even on the user's side, because the frame would otherwise show nothing but an icon.
      const isOwnFile = attachment.type === 'file' && this.side === MESSAGE_SIDE.RIGHT;
      if (!isOwnFile) this.#addDownload(frame, address);
    }
    return frame.element;
  }

  #createIcon(): HTMLElement {
    // The type comes from the server and may be missing from the table, which then gives undefined
    // and needs the generic icon.
    return createAttachmentIcon(this.util, this.util.getIcon(icons[this.payload.attachment.type] ?? 'fileGeneric'));
  }

  #fillWithImage(frame: AttachmentFrame, source: string, title: string): void {
    const { util } = this;
    const image = util.createImage(source, ['attachment-image'], title);
    const zoom = util.createIconButton({
      css: ['attachment-control-icon', 'attachment-button'],
      icon: util.getIcon('expandImage'),
      iconCss: ['attachment-expand-icon'],
      title: this.translations.imageViewerOpen,
    });
    // The zoom button is the opener even after a click on the image, because an image can't take
    // the focus back.
    const openViewer = () => openImageViewer(util, zoom, source, title);
    zoom.addEventListener('click', openViewer);
    image.addEventListener('click', openViewer);
    // The height is known only after loading. The controls also wait for this event, so an image
    // that fails has no zoom button that would open an empty viewer.
    image.addEventListener('load', () => {
      // Shows the top of a tall image, which usually contains the most important part.
      if (image.offsetHeight > Constants.ATTACHMENT_MAX_HEIGHT) frame.placeholder.style.alignItems = 'flex-start';
      frame.controls.append(zoom);
      this.#addReceivedDownload(frame, source);
    });
    image.addEventListener('error', () => image.replaceWith(this.#createIcon()));
    frame.placeholder.append(image);
  }

  #fillWithPlayer(frame: AttachmentFrame, type: 'audio' | 'video', source: string): void {
    const player = this.util.createElement(type, [`attachment-${type}`]);
    player.controls = true;
    // Loads enough to fire "loadedmetadata" without fetching the whole recording. That event adds
    // the download link before the user plays anything.
    player.preload = 'metadata';
    // Hides the download entry in the player's own menu, in browsers that know this attribute, to
    // match the missing link on this side.
    if (this.side === MESSAGE_SIDE.RIGHT) player.setAttribute('controlslist', 'nodownload');
    player.addEventListener('loadedmetadata', () => this.#addReceivedDownload(frame, source));
    player.addEventListener('error', () => player.replaceWith(this.#createIcon(), this.#explainFailure(type, source)));
    // Set after the listeners, so that they are in place before loading starts.
    player.src = source;
    frame.placeholder.append(player);
  }

  #explainFailure(type: 'audio' | 'video', address: string): HTMLElement {
    const { attachmentAudioFallback, attachmentVideoFallback } = this.translations;
    const text = this.util.createDiv(['attachment-fallback'], '');
    const link = this.util.createAnchor(address);
    // Without a permitted link the text stays empty, and only the icon replaces the player.
    if (link) fillWithLink(text, type === 'audio' ? attachmentAudioFallback : attachmentVideoFallback, link);
    return text;
  }

  /** Adds a download link to a received attachment. Users already have the files that they sent. */
  #addReceivedDownload(frame: AttachmentFrame, address: string): void {
    if (this.side === MESSAGE_SIDE.LEFT) this.#addDownload(frame, address);
  }

  #addDownload({ controls }: AttachmentFrame, address: string): void {
    const look = { icon: this.util.getIcon('download'), title: this.translations.download };
    const link = createIconLink(this.util, address, look);
    if (!link) return;
    // An empty value asks the browser to save the file and choose its name. Browsers ignore it for
    // other origins and follow the link.
    link.download = '';
    controls.append(link);
  }
}
