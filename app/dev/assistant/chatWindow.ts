/*
 * Shows a live chat widget on a workbench page, wired to a simulated phone and sample services
 * instead of a real backend. Rendering builds one frame, one phone and the controls; each change
 * of look or placement runs `show`, which destroys the current widget and connects a new one with
 * merged settings. The phone and its started platform live as long as the rendered piece, while
 * the widget and its services are made anew each time. The function that `render` returns ends
 * this cycle.
 */
import { type ChatSettings, ChatWidget } from 'bot';
import { choice } from '../choice.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createSamplePhone, createSampleServices } from './samples/sampleAssistant.ts';
import './chatWindow.css';

/**
 * The values are CSS custom properties, so the colours resolve against the styles of the page
 * where the widget sits.
 */
const appColors = {
  branding: 'var(--accent)',
  text: 'var(--ink)',
  textLight: 'var(--ink-2)',
  headerBackground: 'var(--surface)',
  headerText: 'var(--ink)',
  headerButtonFill: 'var(--ink)',
  headerButtonFillHover: 'var(--accent)',
  headerButtonBackgroundHover: 'var(--accent-soft)',
  conversationBackground: 'var(--sky)',
  timestamp: 'var(--ink-2)',
  typingIndicator: 'var(--ink-2)',
  botMessageBackground: 'var(--surface)',
  userMessageBackground: 'var(--accent)',
  userText: 'var(--on-accent)',
  userLinks: 'var(--on-accent)',
  links: 'var(--accent)',
  actionsBorder: 'var(--accent)',
  actionsText: 'var(--accent)',
  actionsTextHover: 'var(--accent-press)',
  actionsTextFocus: 'var(--accent-press)',
  actionsBackgroundHover: 'var(--accent-soft)',
  globalActionsBorder: 'var(--accent)',
  globalActionsText: 'var(--accent)',
  footerBackground: 'var(--surface)',
  footerButtonFill: 'var(--accent)',
  footerButtonFillHover: 'var(--accent-press)',
  footerButtonBackgroundHover: 'var(--accent-soft)',
  inputBorder: 'var(--edge)',
  inputText: 'var(--ink)',
  popupText: 'var(--ink)',
  popupButtonText: 'var(--accent)',
  tableHeaderBackground: 'var(--surface-press)',
  tableSeparator: 'var(--line)',
  rowItemBackgroundHover: 'var(--surface-press)',
};

/**
 * Both arguments go into the markup unescaped, so pass only plain colours and letters.
 */
const drawAvatar = (colour: string, letter: string) =>
  `<svg viewBox="0 0 32 32"><circle cx="16" cy="16" r="16" fill="${colour}"/><text x="16" y="22" text-anchor="middle" fill="#fff">${letter}</text></svg>`;

const avatars = { avatarBot: drawAvatar('#025e7e', 'A'), avatarUser: drawAvatar('#5c5752', 'N') };

/**
 * Each key is both a label in the chooser and the lookup key in `show`. The entry is spread over
 * `settings`, so it needs to hold only what differs; Default changes nothing.
 */
const looks: Readonly<Record<string, Partial<ChatSettings>>> = {
  Default: {},
  Classic: { theme: 'classic', icons: avatars, timestampMode: 'absolute' },
  Dark: { theme: 'fernwick-dark' },
  'The app’s colors': { colors: appColors },
};

/**
 * `satisfies` checks the object but keeps its own type, so `targetElement` stays a plain string
 * that `render` can use as the frame's id.
 */
const settings = {
  URI: 'assistant.example',
  channelId: 'workbench',
  contentHosts: [],
  enableAutocomplete: true,
  enableBotAudioResponse: true,
  enableClearMessage: true,
  enableSpeech: true,
  enableTabsSync: false,
  showConnectionStatus: true,
  multiLangChat: {
    primary: 'en',
    supportedLangs: [{ lang: 'en' }, { lang: 'de' }, { lang: 'ar' }],
  },
  i18n: {
    de: { chatTitle: 'Assistent', inputPlaceholder: 'Nachricht eingeben', connected: 'Verbunden', send: 'Senden' },
    ar: { chatTitle: 'المساعد', inputPlaceholder: 'اكتب رسالة', connected: 'متصل', send: 'إرسال' },
  },
  targetElement: 'sample-chat-window',
} satisfies ChatSettings;

export const piece: Piece = {
  title: 'Chat window',
  render(host) {
    const frame = make('div', { id: settings.targetElement, className: 'sample-chat-window' });
    const phone = createSamplePhone(700);
    // The phone starts once, and every `show` awaits this same promise.
    const platform = phone.start();
    let theme = 'Default';
    let isEmbedded = true;
    let chat: ChatWidget | undefined;
    let isShown = true;

    // Theme and placement are read before the wait, so a call uses the choices that held when it
    // began.
    const show = async () => {
      const services = createSampleServices();
      const chatSettings = { ...settings, ...looks[theme], embedded: isEmbedded };
      const startedPlatform = await platform;
      // The piece may have been removed during the wait; without this check a widget would be
      // created that nothing destroys.
      if (!isShown) return;
      void chat?.destroy();
      frame.hidden = !isEmbedded;
      chat = new ChatWidget(chatSettings, startedPlatform, services);
      // The window shows connection errors itself.
      await chat.connect().catch(() => {});
    };
    // `chat` is undefined until the first `show` gets past its wait, so the send commands do
    // nothing before then. Sending 'Texts' names a topic of the sample assistant, which replies
    // with that topic's four bot messages.
    const commands: Readonly<Record<string, () => void>> = {
      'Ask for sample texts': () => void chat?.sendMessage('Texts').catch(() => {}),
      'Send a file': () => void chat?.sendAttachment(new File(['Offer'], 'Offer.txt')).catch(() => {}),
      'Send an empty file': () => void chat?.sendAttachment(new File([], 'Nothing.txt')).catch(() => {}),
      'Go offline': () => phone.network.goOffline(),
      'Go online': () => phone.network.goOnline(),
    };
    const buttons = Object.entries(commands).map(([name, act]) =>
      make('button', { type: 'button', className: 'vkm-chip', onclick: act }, name),
    );
    host.append(
      choice(Object.keys(looks), (name) => {
        theme = name;
        void show();
      }),
      choice(['In the page', 'In front of the page'], (name) => {
        isEmbedded = name === 'In the page';
        void show();
      }),
      make('div', { className: 'workbench-row' }, ...buttons),
      frame,
    );
    void show();
    return () => {
      // The flag is cleared first so that a `show` still waiting stops instead of building another
      // widget.
      isShown = false;
      void chat?.destroy();
    };
  },
};
