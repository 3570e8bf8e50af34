import type { ThreadMessage } from '@assistant-ui/react';
import type { AgentMessageInfo } from '@vorn/agent-client';
import { createdAt } from './threadMessages';

/** A message far from the end of a long chat: it is converted whenever somebody looks at it, and let go of afterwards. */
class DistantMessage {
  readonly id: string;
  readonly #info: AgentMessageInfo;
  readonly #convert: () => ThreadMessage;
  #whole: WeakRef<ThreadMessage> | undefined;

  constructor(id: string, info: AgentMessageInfo, convert: () => ThreadMessage) {
    this.id = id;
    this.#info = info;
    this.#convert = convert;
  }

  get role() {
    return this.#info.role;
  }

  get createdAt() {
    return createdAt(this.#info);
  }

  /** The same as long as somebody has it. */
  get whole(): ThreadMessage {
    const known = this.#whole?.deref();
    if (known) return known;
    const whole = this.#convert();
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

export const distantMessage = (...message: ConstructorParameters<typeof DistantMessage>): ThreadMessage =>
  new DistantMessage(...message) as unknown as ThreadMessage;

/** The message as the chat kit needs it, which makes copies of its own. */
export const wholeMessage = (message: ThreadMessage): ThreadMessage =>
  message instanceof DistantMessage ? message.whole : message;
