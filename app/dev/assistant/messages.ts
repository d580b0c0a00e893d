import { observable } from 'kxs/kxobservable';
import { ChatEntries } from '../../assistant/chatEntries.ts';
import { placeDialogs } from '../../dialogs/placeDialogs.ts';
import { asSampleUser } from '../cards/samples/sampleItems.ts';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { sampleTalks } from './samples/sampleTalk.ts';
import '../../kestrix-composites/kx-vkm/bot-message/index.ts';
import './messages.css';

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

export const piece: Piece = {
  title: 'Messages of the assistant',
  async render(host) {
    placeDialogs(host);
    const heard = make('output');
    const isOpen = observable(true);
    const talk = make('div', { className: 'sample-talk' });
    const shown = await asSampleUser(async () => {
      const talks = Object.entries(await sampleTalks());
      return Promise.all(
        talks.map(async ([name, messages]) => [name, (await new ChatEntries().build(messages)) ?? []] as const),
      );
    });
    const show = (name: string) => {
      const entries = shown.find(([each]) => each === name)?.[1] ?? [];
      const elements = entries.map(({ type, data, drillDown }) => {
        const payload = { ...data, isOpen };
        const element = make('kx-vkm-bot-message', { payloadType: type, payload, drillDown });
        for (const event of events) {
          element.addEventListener(event, () => {
            heard.value = event;
          });
        }
        return element;
      });
      talk.replaceChildren(...elements);
    };
    const names = shown.map(([name]) => name);
    const setOpen = (state: string) => {
      isOpen.value = state === 'Asked';
    };
    host.append(choice(names, show), choice(['Asked', 'Answered'], setOpen), talk, heard);
    show(names[0] ?? '');
  },
};
