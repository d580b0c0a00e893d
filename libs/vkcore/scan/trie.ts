export class TrieNode {
  isEnd = false;
  children = new Map<string, TrieNode>();

  constructor(public value: string) {}

  getValue(): string {
    return this.value;
  }

  getChildren(): Map<string, TrieNode> {
    return this.children;
  }

  getIsEnd(): boolean {
    return this.isEnd;
  }

  setValue(value: string): void {
    this.value = value;
  }

  setChildren(children: Map<string, TrieNode>): void {
    this.children = children;
  }

  setIsEnd(isEnd: boolean): void {
    this.isEnd = isEnd;
  }
}

function* wordsBelow(node: TrieNode, text: string): Generator<string> {
  for (const [letter, child] of node.children) {
    if (child.isEnd) yield text + letter;
    yield* wordsBelow(child, text + letter);
  }
}

/** Finds words by their first letters. */
export class Trie {
  readonly root = new TrieNode('0');

  insertWord(word: string | undefined): void {
    if (!word) return;
    let node = this.root;
    for (const letter of word) {
      const next = node.children.get(letter) ?? new TrieNode(letter);
      node.children.set(letter, next);
      node = next;
    }
    node.isEnd = true;
  }

  /**
   * Returns known words that begin like the text, ignoring case. If no word begins with all of it, uses as many of its
   * first letters as possible. If a word consists of exactly these letters, returns only this word. Empty unless more
   * than `minimumLength` letters match.
   */
  getMatchingWords(prefix: string, minimumLength: number): readonly string[] {
    let node = this.root;
    let matched = '';
    for (const letter of prefix) {
      const next = node.children.get(letter.toLowerCase()) ?? node.children.get(letter.toUpperCase());
      if (!next) break;
      node = next;
      matched += next.value;
    }
    if (matched.length <= minimumLength) return [];
    return node.isEnd ? [matched] : [...wordsBelow(node, matched)];
  }
}
