/*
 * Renders sample assistant conversations through the message component, with controls to switch
 * the conversation and the open state of its questions. Bot messages from the samples pass through
 * `ChatEntries` once, then the resulting items sit in an observable that the bound markup repeats
 * over. Changing either control only writes to an observable, and the name of the last event fired
 * by a message appears in the output below.
 */
import { bindNodes } from 'kxs/kxbinding';
import { observable } from 'kxs/kxobservable';
import { ChatEntries } from '../../assistant/chatEntries.ts';
import { addDialogs } from '../addDialogs.ts';
import { asSampleUser } from '../cards/samples/sampleItems.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { sampleConversations } from './samples/sampleTalk.ts';
import '../../kestrix-composites/kx-vkm/bot-message/index.ts';
import './messages.css';

/**
 * Each name becomes one listener attribute in `markup`, so an event that is missing here never
 * reaches `showType`.
 */
const events = [
  'cardSelection',
  'contextualActionSelection',
  'displayListSelection',
  'itemSelection',
  'showMore',
  'toggleFavorite',
  'toggleObjective',
  'toggleTask',
];

/**
 * Turns 'showMore' into 'show-more', which the markup uses as `on-show-more`.
 */
const toDashes = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

/** Binds the messages in the same way as the chat. */
const markup = `
  <kx-bind-for-each data="[[entries]]" as="entry">
    <template>
      <kx-vkm-bot-message payload-type="[[entry.data.type]]" payload="[[entry.data.data]]"
        drill-down="[[entry.data.drillDown]]" ${events.map((event) => `on-${toDashes(event)}="[[showType]]"`).join(' ')}>
      </kx-vkm-bot-message>
    </template>
  </kx-bind-for-each>`;

export const piece: Piece = {
  title: 'Messages of the assistant',
  isBound: true,
  async render(host) {
    const removeDialogs = addDialogs(host);
    const lastEvent = make('output');
    const isOpen = observable(true);
    const samples = await asSampleUser(async () => {
      const conversations = Object.entries(await sampleConversations());
      return Promise.all(
        conversations.map(async ([name, messages]) => {
          // Each conversation gets its own builder, so no state carries over between samples.
          const entries = new ChatEntries();
          const chatItems = (await entries.build(messages)) ?? [];
          entries.end();
          // The items are copied, and every copy receives the same `isOpen` observable. One write
          // in `setOpen` therefore reaches all messages of all conversations.
          return [name, chatItems.map((entry) => ({ ...entry, data: { ...entry.data, isOpen } }))] as const;
        }),
      );
    });
    const entries = observable(samples[0]?.[1] ?? []);
    const showType = ({ type }: Event) => {
      lastEvent.value = type;
    };
    const conversation = make('div', { className: 'sample-talk' });
    conversation.innerHTML = markup;
    const show = (name: string) => {
      // An unknown name leaves an empty list rather than failing.
      entries.value = samples.find(([each]) => each === name)?.[1] ?? [];
    };
    const setOpen = (state: string) => {
      isOpen.value = state === 'Question is open';
    };
    const names = samples.map(([name]) => name);
    host.append(
      choice(names, show),
      choice(['Question is open', 'Question is answered'], setOpen),
      conversation,
      lastEvent,
    );
    // The keys of `$data` must match the names in the markup, `entries` and `showType`. The markup
    // has to be in place before this call, since it is what gets bound.
    const unbind = bindNodes(conversation, { $data: { entries, showType } });
    return () => {
      unbind();
      removeDialogs();
    };
  },
};
