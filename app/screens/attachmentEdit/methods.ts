/*
 * Builds the choices for adding an attachment, each with an id, a translated label and an icon,
 * and looks up the labels on each call.
 */
import { say } from '../../i18n/attachment.ts';

/**
 * `satisfies` below rejects an entry whose id isn't in this union, but doesn't notice an id
 * without an entry.
 */
export type AttachmentMethod = 'camera' | 'video' | 'gallery' | 'audio' | 'file' | 'url';

/** The ways to an attachment, as the action sheet offers them. */
export const getMethods = () =>
  [
    { id: 'camera', label: say('attachment.ATTACHMENT_TAKE_PHOTO'), icon: 'camera' },
    { id: 'video', label: say('attachment.ATTACHMENT_TAKE_VIDEO'), icon: 'video_on' },
    { id: 'gallery', label: say('attachment.ATTACHMENT_FROM_PHOTO_GALLERY'), icon: 'library_image' },
    { id: 'audio', label: say('attachment.ATTACHMENT_RECORD_AUDIO'), icon: 'file_music' },
    { id: 'file', label: say('attachment.ATTACHMENT_ON_MY_PHONE'), icon: 'card_sd' },
    { id: 'url', label: say('attachment.ATTACHMENT_ADD_URL'), icon: 'attachment' },
  ] as const satisfies readonly { readonly id: AttachmentMethod; readonly label: string; readonly icon: string }[];
