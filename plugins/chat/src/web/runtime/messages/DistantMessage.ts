import type { ThreadMessage } from '@assistant-ui/react';
import { withoutEmptyEnds } from '../state/contentText';
import { threadMessageText } from './messageContent';
import { createdAt } from './threadMessages';
import type { MessageGroup } from './visibleMessages';

type Convert<Surroundings> = (group: MessageGroup, around: Surroundings) => ThreadMessage;

/** A message far from the end of a long chat: it is converted whenever somebody looks at it, and let go of afterwards. */
class DistantMessage<Surroundings> {
  readonly #group: MessageGroup;
  readonly #around: Surroundings;
  readonly #convert: Convert<Surroundings>;
  #whole: WeakRef<ThreadMessage> | undefined;

  constructor(group: MessageGroup, around: Surroundings, convert: Convert<Surroundings>) {
    this.#group = group;
    this.#around = around;
    this.#convert = convert;
  }

  get id() {
    return this.#group.id;
  }

  get role() {
    return this.#group.message.info.role;
  }

  get createdAt() {
    return createdAt(this.#group.message.info);
  }

  /** What stands in it, without converting it. */
  get text(): string {
    const texts = this.#group.message.parts.flatMap((part) =>
      part.type === 'text' && !part.synthetic && !part.ignored && part.text !== '' ? part.text : [],
    );
    return withoutEmptyEnds(texts.join('\n'));
  }

  /** The same as long as somebody has it. */
  get whole(): ThreadMessage {
    const known = this.#whole?.deref();
    if (known) return known;
    const whole = this.#convert(this.#group, this.#around);
    this.#whole = new WeakRef(whole);
    return whole;
  }

  get content() {
    return this.whole.content;
  }

  get attachments() {
    return this.whole.attachments;
  }

  get status() {
    return this.whole.status;
  }

  get metadata() {
    return this.whole.metadata;
  }
}

export const distantMessage = <Surroundings>(
  ...message: ConstructorParameters<typeof DistantMessage<Surroundings>>
): ThreadMessage => new DistantMessage(...message) as unknown as ThreadMessage;

/** The message as the chat kit needs it, which makes copies of its own. */
export const wholeMessage = (message: ThreadMessage): ThreadMessage =>
  message instanceof DistantMessage ? message.whole : message;

/** The texts of a message. They cost little also where thousands are read. */
export const textOfMessage = (message: Pick<ThreadMessage, 'content'>): string =>
  message instanceof DistantMessage ? message.text : threadMessageText(message);
