import { useMessagePartText } from '@assistant-ui/react';
import { memoizeMarkdownComponents } from '@assistant-ui/react-markdown';
import { type ContributionOf, decodeEscapes } from '@vorn/kernel';
import { useContributions, useSdk } from '@vorn/kernel/react';
import { type MarkdownContext, markdownExtensionPoint } from '@vorn/plugin-chat/contracts';
import { navigationObject, runAction } from '@vorn/plugin-shell/contracts';
import {
  applyMarkdownExtensions,
  findLinkedPlace,
  markdownComponents,
  type MarkdownExtension,
  MarkdownLink,
} from '@vorn/ui';
import {
  Component,
  type ComponentProps,
  createContext,
  memo,
  type MouseEvent,
  type ReactNode,
  use,
  useMemo,
  useState,
} from 'react';
import { defaultUrlTransform } from 'react-markdown';
import remarkGfm from 'remark-gfm';
import { remarkMarkOpenFence } from '../diagrams/markOpenFence';
import { ChatImage } from '../images/ChatImage';
import { ChatMarkdownContext } from './ChatMarkdownContext';
import { ChatCode, ChatPre } from './CodeBlock';
import { createMarkdownReader } from './createMarkdownReader';
import { remarkKeepFormulas } from './keepFormulas';
import { SelectableText } from './SelectableText';
import { createSectionReader, remarkSettledBlocks } from './settledBlocks';
import { TextSection } from './TextSection';

const SCHEME = /^[a-z][a-z\d+.-]*:/i;

/** A picture among the words. An address without a scheme is a file in the folder in which the chat works. */
function ChatMarkdownImage({ src, alt }: ComponentProps<'img'> & { node?: unknown }) {
  const address = typeof src === 'string' ? src : '';
  const source = address && !SCHEME.test(address) ? { path: decodeEscapes(address) } : { url: address };
  return (
    <span data-qa-id="chat-markdown-image" className="aui-md-img">
      <ChatImage source={source} alt={alt} />
    </span>
  );
}

const SETTINGS_LINK = /^#\/settings\/([a-z\d-]+)$/;

/**
 * Links lead out of the program, into its settings, or to another place in the same text. What else a text names is no
 * address.
 */
function ChatLink({ href = '', onClick, children, ...props }: ComponentProps<typeof MarkdownLink>) {
  const sdk = useSdk();
  if (SCHEME.test(href)) {
    return (
      <MarkdownLink {...{ href, onClick }} {...props}>
        {children}
      </MarkdownLink>
    );
  }
  if (!href.startsWith('#')) return <span title={href || undefined}>{children}</span>;
  const showPlace = (event: MouseEvent<HTMLAnchorElement>) => {
    // The window's own address tells which page it shows.
    event.preventDefault();
    const [, section] = SETTINGS_LINK.exec(href) ?? [];
    if (section) {
      const open = () => sdk.domainObjects.get(navigationObject)?.methods.openSettings({ section });
      return void runAction(sdk, 'Could not open the settings', open);
    }
    findLinkedPlace(event.currentTarget, event.currentTarget.closest('.aui-md'))?.scrollIntoView({ block: 'center' });
  };
  return (
    <MarkdownLink {...props} href={href} onClick={showPlace}>
      {children}
    </MarkdownLink>
  );
}

const chatMarkdownComponents = memoizeMarkdownComponents({
  ...markdownComponents,
  a: ChatLink,
  pre: ChatPre,
  code: ChatCode,
  img: ChatMarkdownImage,
} as Parameters<typeof memoizeMarkdownComponents>[0]);

const IMAGE_DATA = /^data:image\/(png|jpeg|jpg|gif|webp|avif|bmp|svg\+xml)[;,]/i;

/** Pictures may come with the text. Every other address must be one that is safe to open. */
export const chatMarkdownUrlTransform = (url: string, attribute: string, element: { tagName?: string }): string =>
  attribute === 'src' && element.tagName === 'img' && IMAGE_DATA.test(url) ? url : defaultUrlTransform(url);

/** One tilde stands for "about" or "to". */
const gfm: [typeof remarkGfm, object] = [remarkGfm, { singleTilde: false }];

/** HTML is shown as text, but for the one way to break a line within the cell of a table. */
const toElements = {
  handlers: {
    html: (_state: unknown, { value }: { value: string }) =>
      /^<br\s*\/?>$/i.test(value)
        ? { type: 'element' as const, tagName: 'br', properties: {}, children: [] }
        : { type: 'raw' as const, value },
  },
};

/** What an extension becomes for one chat; undefined when it has nothing for it, or fails. */
function startExtension(
  { key, implementation }: ContributionOf<typeof markdownExtensionPoint>,
  context: MarkdownContext,
): MarkdownExtension | undefined {
  try {
    const extension = implementation?.(context) as MarkdownExtension | undefined;
    // Tried alone, so that one that fails does not take the others along.
    if (extension) applyMarkdownExtensions(chatMarkdownComponents as typeof markdownComponents, [extension]);
    return extension;
  } catch (error) {
    console.error(`[vorn.chat] Markdown extension "${key}" failed to start.`, error);
    return undefined;
  }
}

let renderings = 0;

function extendRendering(extensions: readonly MarkdownExtension[]) {
  const applied = applyMarkdownExtensions(chatMarkdownComponents as typeof markdownComponents, extensions);
  const isChanged = extensions.some(({ keepsTree, remarkPlugins = [] }) => !keepsTree && remarkPlugins.length > 0);
  const settledBlocks: [typeof remarkSettledBlocks, object] = [remarkSettledBlocks, { isChanged }];
  const read = createMarkdownReader({
    components: applied.components,
    remarkPlugins: [gfm, remarkKeepFormulas, settledBlocks, remarkMarkOpenFence, ...applied.remarkPlugins],
    remarkRehypeOptions: toElements,
    urlTransform: chatMarkdownUrlTransform,
  });
  return { id: ++renderings, read };
}

const plainRendering = extendRendering([]);
const RenderingContext = createContext(plainRendering);

/** Stands around all that shows a chat's texts. The extensions of other plugins start here, once for all of them. */
export function ChatMarkdownProvider({
  workSessionId,
  workspaceFolders,
  children,
}: MarkdownContext & { children: ReactNode }) {
  const context = useMemo(() => ({ workSessionId, workspaceFolders }), [workSessionId, workspaceFolders]);
  const contributions = useContributions(markdownExtensionPoint);
  const rendering = useMemo(
    () => extendRendering(contributions.flatMap((contribution) => startExtension(contribution, context) ?? [])),
    [contributions, context],
  );
  return (
    <ChatMarkdownContext value={context}>
      <RenderingContext value={rendering}>{children}</RenderingContext>
    </ChatMarkdownContext>
  );
}

/** A text that cannot be shown as it is meant is shown in another way, and takes nothing else along. */
class TextBoundary extends Component<{ instead: ReactNode; children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    console.error('[vorn.chat] A text could not be shown with all its markdown.', error);
  }

  override render() {
    return this.state.hasFailed ? this.props.instead : this.props.children;
  }
}

function MarkdownText() {
  const { read } = use(RenderingContext);
  const { text, status } = useMessagePartText();
  const [readSections] = useState(createSectionReader);
  const sections = useMemo(() => readSections(text), [text, readSections]);
  return sections.map(({ source, end }, index) => (
    <TextSection
      key={index}
      {...{ source, end, read }}
      isFirst={index === 0}
      isGrowing={status.type === 'running' && index === sections.length - 1}
    />
  ));
}

const BareText = () => (
  <SelectableText className="aui-md text-sm wrap-break-word whitespace-pre-wrap">
    {useMessagePartText().text}
  </SelectableText>
);

const withoutExtensions = (
  <RenderingContext value={plainRendering}>
    <MarkdownText />
  </RenderingContext>
);

/** The text of the part around it, as the agent writes it. */
export const ChatMarkdownText = memo(function ChatMarkdownText() {
  const { id } = use(RenderingContext);
  return (
    // A paragraph keeps what it shows as long as its words stay the same, so other extensions need a new one.
    <TextBoundary key={id} instead={<BareText />}>
      <TextBoundary instead={withoutExtensions}>
        <MarkdownText />
      </TextBoundary>
    </TextBoundary>
  );
});
