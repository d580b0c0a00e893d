/*
 * Holds sample conversations for the chat window, grouped by topic. Small builders at the top
 * produce payloads, fields and actions; the account and card lists are turned into rows, forms and
 * cards that several topics reuse. Messages made with `answer` carry a source, while those of the
 * user don't, and the sample assistant relies on this difference to choose what it sends back. The
 * topic names also serve as the texts that a user can type to get the answers.
 */
import type { ConversationMessage } from 'bot';

type Payload = ConversationMessage['messagePayload'];

/**
 * The `source` key marks a message as the bot's. `answersTo` in the sample assistant tests for the
 * presence of this key, not its value.
 */
const answer = (messagePayload: Payload): ConversationMessage => ({ source: 'BOT', messagePayload });
/**
 * Leaves `source` out altogether; adding it, even as undefined, would make the sample assistant
 * send the user's own messages as answers.
 */
const messageOf = (messagePayload: Payload): ConversationMessage => ({ messagePayload });
const userText = (text: string) => messageOf({ type: 'text', text });

/**
 * Builds a picture without any request. The encoding is needed because a raw `#` in a colour such
 * as '#7ba7bc' would start a URL fragment and cut off the SVG.
 */
const drawing = (colour: string, width: number, height: number) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${colour}"/><circle cx="50%" cy="50%" r="30%" fill="#fff8"/></svg>`,
  )}`;

const text = (label: string, value: string) => ({ displayType: 'text', label, value }) as const;
/**
 * Reuses the text field and adds only the alignment, so the amount arrives as an already formatted
 * string such as '€ 7,950'.
 */
const amount = (label: string, value: string) => ({ ...text(label, value), alignment: 'right' }) as const;
/**
 * Without a `linkLabel` the spread adds nothing, so the key is absent rather than undefined. The
 * table rows use this short form, and the forms pass 'Open the site'.
 */
const link = (label: string, value: string, linkLabel?: string) =>
  ({ displayType: 'link', label, value, ...(linkLabel && { linkLabel }) }) as const;

/**
 * The label doubles as the postback state, so two actions with the same label can't be told apart
 * by their state.
 */
const postback = (label: string) => ({ type: 'postback', label, postback: { state: label } }) as const;

/**
 * The order and labels match the fields built in `rows`: account, open orders, site. Change both
 * together.
 */
const headings = [
  { label: 'Account', width: 50 },
  { label: 'Open orders', width: 20, alignment: 'right' },
  { label: 'Site' },
] as const;

/**
 * Each tuple is name, open orders, site and city, and is destructured by position below. The
 * second site has a long address with a path, unlike the other two.
 */
const accounts = [
  ['Ballymore Creamery', '€ 48,200', 'https://ballymore.example', 'Mallow'],
  ['Dunmore Bakery Group', '€ 7,950', 'https://www.dunmore-bakery-group.example/plants/cork', 'Cork'],
  ['Kerrigan Cold Stores', '€ 112,400', 'https://kerrigan.example', 'Limerick'],
] as const;

/**
 * Takes only the first three values of each tuple, because the table has no column for the city.
 */
const rows = accounts.map(([name, orders, site]) => ({
  fields: [text('Account', name), amount('Open orders', orders), link('Site', site)],
}));

/**
 * Shows the same accounts with a fourth field more than the table: the city comes first and a
 * fixed owner last. The Forms topic splits the result into the first two forms and the remaining
 * one.
 */
const forms = accounts.map(([name, orders, site, city]) => ({
  title: name,
  fields: [
    text('City', city),
    text('Open orders', orders),
    link('Site', site, 'Open the site'),
    text('Owner', 'Niamh'),
  ],
}));

/**
 * The cards differ in which optional parts they have: one has markup in its description, one a
 * page address, one no actions, and the last neither description nor picture. That last card must
 * stay in fourth place, since the vertical list takes `slice(0, 3)` to leave it out.
 */
const cards = [
  {
    title: 'VariCool 400',
    description: 'Evaporator for rooms of up to 400 m³, with <b>hot-gas defrost</b>.',
    imageUrl: drawing('#7ba7bc', 400, 220),
    actions: [postback('Ask for a price'), { type: 'share', label: 'Share' }],
  },
  {
    title: 'VariCool 650',
    description: 'For larger rooms. Tap the card to open its page.',
    imageUrl: drawing('#8fae8b', 400, 220),
    url: 'https://products.example/650',
    actions: [postback('Ask for a price')],
  },
  {
    title: 'Controls',
    description: 'This page isn’t allowed to load its picture.',
    imageUrl: 'https://x.example/1.png',
  },
  { title: 'Spare parts', actions: [postback('List them')] },
] as const;

/**
 * `map` also passes an index and the array, but `postback` takes just the label. The result is
 * five actions labelled '1' to '5', each with its label as state.
 */
const stars = ['1', '2', '3', '4', '5'].map(postback);

/**
 * A missing title is left out of the attachment, as for the PDF, the video and the recording,
 * whose names then appear only in the URL. Some titles and URLs contain `%20`, so a display name
 * may need decoding.
 */
const attachmentOf = (type: 'image' | 'video' | 'audio' | 'file', url: string, title?: string) =>
  ({ type: 'attachment', attachment: { type, url, ...(title && { title }) } }) as const;

/** Conversations by the kind of message that they show. */
export const chatMessages: Readonly<Record<string, readonly ConversationMessage[]>> = {
  Texts: [
    answer({ type: 'text', text: 'Good morning, Niamh. <b>Two visits</b> are planned for today.' }),
    userText('Show me <b>all</b> of them, please'),
    answer({
      type: 'text',
      headerText: 'Visits today',
      text: 'Ballymore Creamery at 9:30 and Dunmore Bakery at 14:00. See https://calendar.example/today?view=list.',
      footerText: 'All times are Dublin time.',
      actions: [
        postback('Plan the route'),
        { type: 'url', label: 'Open the calendar', url: 'https://calendar.example/' },
        { type: 'call', label: 'Call the office', phoneNumber: '+353 1 555 0100' },
      ],
      globalActions: [postback('Start again'), { type: 'location', label: 'Near me' }],
    }),
    messageOf({ type: 'postback', text: 'Plan the route', postback: {} }),
    answer({ type: 'text', text: 'صباح الخير. لديك زيارتان اليوم.' }),
    answer({ type: 'raw', payload: { route: ['Mallow', 'Cork'], minutes: 48 } }),
  ],
  Cards: [
    userText('Which evaporators do we have?'),
    answer({ type: 'card', layout: 'horizontal', cards, globalActions: [postback('Show all')] }),
  ],
  'Cards in a list': [answer({ type: 'card', layout: 'vertical', cards: cards.slice(0, 3) })],
  Tables: [
    answer({
      type: 'table',
      headerText: 'Accounts in Munster',
      headings,
      rows,
      paginationInfo: { totalCount: 12, rangeSize: 3, status: 'Showing 1-3 of 12' },
      actions: [postback('Show more')],
    }),
    answer({ type: 'tableForm', headings, rows, forms, formColumns: 2 }),
  ],
  Forms: [
    answer({ type: 'form', headerText: 'Accounts in Munster', forms: forms.slice(0, 2), formColumns: 2 }),
    answer({ type: 'form', forms: forms.slice(2), formColumns: 1 }),
  ],
  Attachments: [
    answer(attachmentOf('image', drawing('#7ba7bc', 320, 200), 'Compressor%20room.svg')),
    answer(
      attachmentOf('image', drawing('#c98f6b', 200, 600), 'Cold store, from the gate to the last of its doors.svg'),
    ),
    messageOf(attachmentOf('image', drawing('#8fae8b', 320, 200), 'Evaporator.svg')),
    answer(attachmentOf('file', 'https://files.example/offers/Offer%202026-113.pdf')),
    answer(attachmentOf('video', 'https://files.example/defrost.mp4')),
    // The file doesn't exist, to show a broken recording.
    answer(attachmentOf('audio', `${location.origin}/dev/Voice%20note.wav`)),
    messageOf(attachmentOf('file', 'https://files.example/notes.txt')),
  ],
  'Ratings and places': [
    answer({
      type: 'text',
      text: 'How did I do today?',
      actions: stars,
      channelExtensions: { displayType: 'stars' },
    }),
    answer({ type: 'location', location: { latitude: 52.1396, longitude: -8.6547, title: 'Ballymore Creamery' } }),
    messageOf({ type: 'location', location: { latitude: 51.8985, longitude: -8.4756 } }),
  ],
};
