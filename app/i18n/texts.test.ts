import { expect, it } from 'vitest';

type Texts = Readonly<Record<string, Readonly<Record<string, string>>>>;

const isTexts = (value: unknown): value is Texts =>
  typeof value === 'object' && value !== null && Object.values(value).every((group) => typeof group === 'object');

// Screens bring their topics with them: of two texts for one key, the one that came last would show on all of them.
it('topics that share a key say the same', () => {
  const topics = import.meta.glob<Readonly<Record<string, unknown>>>(['./*.ts', '!./*.test.ts'], { eager: true });
  const said = new Map<string, Set<string>>();
  for (const texts of Object.values(topics).flatMap((topic) => Object.values(topic).filter(isTexts))) {
    for (const [group, entries] of Object.entries(texts)) {
      for (const [name, text] of Object.entries(entries)) {
        const key = `${group}.${name}`;
        said.set(key, (said.get(key) ?? new Set()).add(text));
      }
    }
  }
  expect(said.size).toBeGreaterThan(500);
  expect([...said].flatMap(([key, texts]) => (texts.size > 1 ? [[key, ...texts]] : []))).toEqual([]);
});
