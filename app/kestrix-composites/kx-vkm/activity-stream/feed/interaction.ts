/*
 * Turns a feed item about a customer contact into the title, subtitle and icon of its panel. The
 * source in the item's context decides first: a source with a marketing icon gets fixed fields,
 * and anything else is read as a conversation, whose direction and channel pick the words. The
 * result is partial, so the caller must supply defaults for the members it leaves out.
 */
import type { IconName } from '../../../../icons/names.ts';
import { contextOf, type FeedItem, type Payload, toText } from './feedItem.ts';
import type { PanelChanges } from './panelFields.ts';

/** Record that the stream belongs to. */
export interface StreamSubject {
  readonly objectName: string;
  readonly name: string;
}

const marketingIcons: Readonly<Record<string, IconName | undefined>> = {
  CRV_WQP_MARKETING_EMAIL: 'email',
  CRV_WQP_WEB_VISIT: 'domain',
  CRV_WQP_FORM_SUBMIT: 'file_web',
};

/**
 * Channels without an entry, including new ones from the server, are described as a "call".
 */
const channelWords: Readonly<Record<string, string | undefined>> = {
  CRV_WQP_CHAT: 'chat',
  CRV_WQP_SMS: 'SMS',
  CRV_WQP_SOCIAL: 'social',
  CRV_WQP_WEB: 'web',
};

const channelIcons: Readonly<Record<string, IconName | undefined>> = {
  CRV_WQP_WEB_CONFERENCE: 'zoom',
  CRV_WQP_CHAT: 'chat',
  CRV_WQP_SMS: 'message',
};

const partyNames = ['ContactPartyName', 'ContactPartyUniqueName', 'AccountPartyUniqueName'];

/**
 * A missing attribute reads as an empty text, which `find` skips, so the first name with content
 * wins. The subject's own name is a fallback only for leads.
 */
const findPartyName = (payload: Payload, { objectName, name }: StreamSubject) =>
  partyNames.map((party) => payload.read(party)).find(Boolean) ?? (objectName === 'leads' ? name : '');

function describeInbound(payload: Payload, channel: string): string {
  const owner = payload.read('OwnerResourcePartyUniqueName');
  const word = channelWords[channel] ?? 'call';
  return `Inbound ${word} to ${owner} | Outcome: ${payload.read('ResolutionCdMeaning')}`;
}

function describeOutbound(payload: Payload, channel: string): string {
  const owner = payload.read('OwnerResourcePartyUniqueName');
  const summary =
    channel === 'CRV_WQP_WEB_CONFERENCE'
      ? `${payload.read('ChannelDisplayName')} hosted by ${owner}`
      : `Outbound ${channelWords[channel] ?? 'call'} by ${owner}`;
  // Unlike inbound conversations, which end in "| Outcome: " even without a value, outbound ones
  // omit that part if the attribute is absent.
  return payload.has('ResolutionCdMeaning') ? `${summary} | Outcome: ${payload.read('ResolutionCdMeaning')}` : summary;
}

function describeConversation(payload: Payload, subject: StreamSubject): PanelChanges {
  const common = {
    feedItemTitle: payload.read('AccountPartyUniqueName'),
    feedItemTitleDateTime: payload.read('StartTime', 'valueDateTime'),
    ...(payload.has('CallNotes') && { feedItemCallNote: payload.read('CallNotes', 'valueClob') }),
  };
  const direction = payload.read('DirectionCd');
  // Without a known direction, the account stays the title, and the subtitle and icon are left to
  // the caller's defaults.
  if (direction !== 'CRV_WQP_INBOUND' && direction !== 'CRV_WQP_OUTBOUND') return common;
  const channel = payload.read('ChannelTypeCd');
  const isInbound = direction === 'CRV_WQP_INBOUND';
  // An inbound web conference isn't hosted: it keeps the party's name as its title and reads
  // "Inbound call", but still gets the "zoom" icon.
  const isHosted = !isInbound && channel === 'CRV_WQP_WEB_CONFERENCE';
  return {
    ...common,
    feedItemTitle: isHosted ? payload.read('Description') : findPartyName(payload, subject),
    feedItemSubtitle: isInbound ? describeInbound(payload, channel) : describeOutbound(payload, channel),
    feedItemIcon: channelIcons[channel] ?? (isInbound ? 'call_incoming' : 'call_outgoing'),
  };
}

/** Describes a conversation with a customer, or a marketing interaction such as a visit to the website. */
export function describeInteraction(item: FeedItem, payload: Payload, subject: StreamSubject): PanelChanges {
  const source = toText(contextOf(item).SourceCd);
  const icon = marketingIcons[source];
  // An empty or unlisted source has no icon, which marks the item as a conversation.
  if (!icon) return describeConversation(payload, subject);
  return {
    feedItemInteractionSourceCd: source,
    feedItemIcon: icon,
    feedItemTitle: source === 'CRV_WQP_WEB_VISIT' ? '' : payload.read('Description'),
    feedItemSubtitle: payload.read('ContactPartyUniqueName'),
    feedItemTitleDateTime: toText(item.published),
    ...(icon === 'email' && { feedItemInteractionDirectionCd: payload.read('DirectionCd') }),
  };
}
