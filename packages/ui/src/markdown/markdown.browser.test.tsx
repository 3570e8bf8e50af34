/*
 * Renders markdown in a real browser and checks what reaches the document: which elements and
 * addresses survive, in what order extensions take effect, and how the kit's styles lay the result
 * out. Two helpers build small extensions, one that replaces links and one that adds a paragraph,
 * so that the order of several can be read from the output. The later tests measure computed
 * styles and positions, so they depend on the stylesheet imported here.
 */
import { createElement } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { MarkdownView } from '@vorn/ui/markdown';
import type { MarkdownComponents, MarkdownExtension } from '@vorn/ui';
import '@vorn/ui/styles.css';

/** An extension that shows the links of one host in its own way and leaves the others to those after it. */
const linksOf = (host: string): MarkdownExtension => ({
  // Taking `a` out with a default lets the replacement hand on to whatever link was there before,
  // or to the plain element when there was none. The rest passes through untouched.
  decorateComponents: ({ a: nextLink = 'a', ...components }) => ({
    ...components,
    a: (props) => (props.href?.includes(host) ? <output>{host}</output> : createElement<typeof props>(nextLink, props)),
  }),
});

/**
 * Adds a paragraph with the sign at the end of the tree, so the order of the signs is the order in
 * which the plugins ran.
 */
const signsText = (sign: string): MarkdownExtension => ({
  remarkPlugins: [
    () => (tree: { children: unknown[] }) => {
      tree.children.push({ type: 'paragraph', children: [{ type: 'text', value: sign }] });
    },
  ],
});

test('raw HTML never becomes elements', async () => {
  const { container } = await render(<MarkdownView text={'a <b>c</b>\n\n<img src=x onerror=alert(1)>\n'} />);
  // The tags are dropped but the words between them stay, hence `a c`.
  expect(container.querySelector('b, img')).toBe(null);
  expect(container.textContent?.trim()).toBe('a c');
});

test('a picture that comes with the text is shown, no other data, and links lead where they say', async () => {
  // The key in `pictures` is the address just as the text writes it, with `%20` not decoded. The
  // other picture keeps its element but gets no `src`. The link to `constructor` has the name of a
  // property that plain objects inherit, and must still come out as written.
  const [picture, other] = ['data:image/png;base64,aGk=', 'data:text/html,x'];
  const { container } = await render(
    <MarkdownView
      text={`![](attachment:a%20b.png) ![](${other}) [a](constructor)`}
      pictures={{ 'attachment:a%20b.png': picture }}
    />,
  );
  expect([...container.querySelectorAll('img')].map((image) => image.getAttribute('src'))).toEqual([picture, null]);
  expect(container.querySelector('a')?.getAttribute('href')).toBe('constructor');
});

test('the first extension sees each link first, and its plugins run first', async () => {
  const extensions = [linksOf('first'), linksOf('second'), signsText('1'), signsText('2')];
  const { container } = await render(
    <MarkdownView text="[a](https://first.second) [b](https://second) [c](https://third)" extensions={extensions} />,
  );
  expect([...container.querySelectorAll('output')].map((element) => element.textContent)).toEqual(['first', 'second']);
  expect(container.querySelector('a.aui-md-a')?.getAttribute('href')).toBe('https://third');
  // The first paragraph is the text itself; the signs follow it.
  expect([...container.querySelectorAll('p')].slice(1).map((element) => element.textContent)).toEqual(['1', '2']);
});

test("an extension wraps the caller's element, and one that answers nothing changes nothing", async () => {
  const components: MarkdownComponents = { p: ({ children }) => <section>{children}</section> };
  const extensions: MarkdownExtension[] = [
    { decorateComponents: () => undefined },
    {
      decorateComponents: ({ p: paragraph = 'p', ...rest }) => ({
        ...rest,
        p: (props) => <main>{createElement<typeof props>(paragraph, props)}</main>,
      }),
    },
  ];
  const { container } = await render(<MarkdownView text="words" {...{ components, extensions }} />);
  // The extension's `main` stands outside the caller's `section`: extensions are laid over the
  // components that the caller gives.
  expect(container.querySelector('main > section')?.textContent).toBe('words');
});

test('a wide table scrolls in its own box and keeps its columns aligned; a block names its language', async () => {
  // Eight hundred letters without a space cannot wrap, so the table must grow wider than the 300
  // pixels around it.
  const text = `| a | b |\n|:-:|--:|\n| ${'wide'.repeat(200)} | 2 |\n\n\`inline\`\n\n\`\`\`ts\nblock\n\`\`\`\n`;
  const { container } = await render(
    <div style={{ display: 'grid', width: 300 }}>
      <MarkdownView text={text} />
    </div>,
  );
  const scroller = container.querySelector('.aui-md-table-scroll') as HTMLElement;
  // The content overflows inside the scroller, while the scroller itself keeps the width of the
  // grid.
  expect(scroller.scrollWidth).toBeGreaterThan(scroller.clientWidth);
  expect(scroller.clientWidth).toBe(300);
  expect([...container.querySelectorAll('td')].map((cell) => getComputedStyle(cell).textAlign)).toEqual([
    'center',
    'right',
  ]);
  expect([...container.querySelectorAll('code')].map((code) => code.classList[0])).toEqual([
    'aui-md-inline-code',
    'language-ts',
  ]);
});

test('each task has its box in the look of the kit, and a task within a task stands below its words', async () => {
  const { container } = await render(<MarkdownView text={'- [ ] outer\n\n- [ ] next\n  - [ ] inner\n'} />);
  const boxes = [...container.querySelectorAll('input')];
  expect(boxes.map((box) => getComputedStyle(box).appearance)).toEqual(['none', 'none', 'none']);
  // The inner box must begin no further left than the right edge of the box above it, which is
  // where that task's words start.
  const [, next, inner] = boxes.map((box) => box.getBoundingClientRect());
  expect(inner!.left).toBeGreaterThanOrEqual(next!.right);
});

test('code in a sentence that is read from the right keeps the order of its letters', async () => {
  const { container } = await render(<MarkdownView text="استخدم `%1$s` هنا" />);
  const letters = container.querySelector('code')!.firstChild!;
  // Each of the four letters of `%1$s` is measured by a range of its own. Their left edges must
  // already be in rising order; the right-to-left sentence around them could otherwise move the
  // signs about.
  const lefts = [0, 1, 2, 3].map((index) => {
    const letter = new Range();
    letter.setStart(letters, index);
    letter.setEnd(letters, index + 1);
    return letter.getBoundingClientRect().left;
  });
  expect(lefts).toEqual(lefts.toSorted((one, other) => one - other));
});
