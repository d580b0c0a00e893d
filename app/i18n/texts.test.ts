import { expect, it } from 'vitest';

type Texts = Readonly<Record<string, Readonly<Record<string, string>>>>;

// If two topics contained the same key, the text of the last one to load would appear on all screens.
it('defines each text in only one topic', () => {
  const topics = import.meta.glob<Readonly<{ say?: { readonly texts?: Texts } }>>(['./*.ts', '!./*.test.ts'], {
    eager: true,
  });
  const keys = Object.values(topics)
    .flatMap(({ say }) => Object.entries(say?.texts ?? {}))
    .flatMap(([group, texts]) => Object.keys(texts).map((name) => `${group}.${name}`));
  expect(keys.length).toBeGreaterThan(500);
  expect(keys.filter((key, index) => keys.indexOf(key) !== index)).toEqual([]);
});
