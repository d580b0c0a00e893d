/*
 * Chooses the tip that goes with an assistant message. `handleTipMessages` is the entry point: it
 * calls `findTip` only if the message names a `showTip`, and adds the stop button to whatever
 * comes back. `findTip` looks at the outcome of the user's action first, so a saved attachment or
 * a newly created record takes precedence over the tip that `showTip` selects from the table.
 */
import { bot, services } from 'vkcore';
import { toMidSentence } from '../i18n/toMidSentence.ts';
import type { BotOption } from '../kestrix-composites/kx-vkm/bot-message/index.ts';
import { Constants } from '../vocabulary/index.ts';
import type { MessageTexts } from './messageTexts.ts';
import { getTranslatedText } from './texts.ts';

const followUpOption: BotOption = {
  label: 'Follow Up',
  value: 'follow up',
  payload: { type: 'initiateFollowUp', payload: { query: 'follow up' }, confirmResponse: true },
};

const createAttachOption = (label: string): BotOption => ({
  label,
  value: 'attach a file',
  payload: { type: 'initiateAttachFile', payload: { query: 'attach a file' } },
});

/**
 * Values are text keys for `getTranslatedText`. A `showTip` without an entry here yields no tip,
 * and so no stop button either.
 */
const texts: Readonly<Partial<Record<string, string>>> = {
  appointments: 'VK_TIP_APPOINTMENT',
  accounts: 'VK_TIP_ACCOUNT',
  opportunities: 'VK_TIP_OPPORTUNITY',
  help: 'VK_TIP_HELP',
};

/** Whether records of this type can't have attachments. */
export async function isAttachmentDisabled(objectName: string): Promise<boolean> {
  const type = (await services.MetadataProvider.getInstance()).findType(objectName);
  // A type that the metadata doesn't know counts as disabled, like one without an attachment type.
  return !type?.getAttachmentTypeName();
}

async function findTip({
  child,
  resourceName,
  userAction,
  showTip = '',
}: bot.BotMessage): Promise<MessageTexts | undefined> {
  // In lower case, hence the conversion of `CREATE_ISSUED` below. Other kinds of action have no
  // outcome and go straight to the table.
  const outcome = userAction instanceof bot.MessageUserAction ? userAction.message?.toLowerCase() : undefined;
  const isFile = child?.toLowerCase().startsWith('attachment');
  // This tip has no text, only the button.
  if (isFile && outcome === Constants.CREATE_SAVE) return { options: [createAttachOption('Attach Another')] };
  // Unlike CREATE_SAVE, which comes from the form, this outcome means that the user created the record in the chat.
  const isCreated = outcome === Constants.CREATE_ISSUED.toLowerCase();
  if (resourceName && isCreated && !(await isAttachmentDisabled(resourceName))) {
    const type = (await services.MetadataProvider.getInstance()).findType(resourceName);
    const OBJ_TYPE = type ? toMidSentence(type.labelSingular) : resourceName;
    return { text: getTranslatedText('VK_TIP_ATTACH', { OBJ_TYPE }), options: [createAttachOption('Attach a File')] };
  }
  const text = texts[showTip];
  return text
    ? { text: getTranslatedText(text), options: showTip === 'appointments' ? [followUpOption] : [] }
    : undefined;
}

/**
 * Returns a tip about what else the user can say, with a button to stop such tips. Undefined for answers without a tip.
 */
export async function handleTipMessages(message: bot.BotMessage): Promise<MessageTexts | undefined> {
  const { showTip } = message;
  const tip = showTip ? await findTip(message) : undefined;
  if (!tip) return undefined;
  const stopOption: BotOption = {
    label: 'Got it',
    invertColor: true,
    payload: { type: 'stopTip', showTip, payload: { query: 'stopthistip' } },
  };
  // The stop button comes last, after the tip's own options.
  return { ...tip, options: [...(tip.options ?? []), stopOption] };
}
