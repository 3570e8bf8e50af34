import type { ServerResponse } from 'node:http';
import type { GlobalAgentEvent } from '@vorn/agent-client';
import { fileProblems } from '../sessions/fileProblems';
import { chatSaveProblem } from '../sessions/keptFiles';
import type { EventHub } from './EventHub';

const HEARTBEAT_MS = 10_000;
/**
 * A reader that lags behind by this much and takes nothing for so long is cut off; it connects again and reads the state
 * anew. A prompt with many photos is more than that, and comes all at once.
 */
const BACKLOG_LIMIT_BYTES = 64 * 1024 * 1024;
const BACKLOG_LIMIT_MS = 10_000;

type Framed = (event: GlobalAgentEvent) => unknown;
const inEnvelope: Framed = (event) => event;

const frameOf = (value: unknown) => `data: ${JSON.stringify(value)}\n\n`;
const connected: GlobalAgentEvent = { payload: { type: 'server.connected', properties: {} } };

/** The open event streams. Each event is written out once, however many streams there are. */
export class EventStreams {
  readonly #everywhere = new Set<ServerResponse>();
  readonly #all = new Set<ServerResponse>();
  readonly #hub: EventHub;
  readonly #stopListening: () => void;
  readonly #heartbeat: NodeJS.Timeout;

  constructor(hub: EventHub) {
    this.#hub = hub;
    const sendEverywhere = (event: GlobalAgentEvent) => {
      if (this.#everywhere.size === 0) return;
      const frame = frameOf(event);
      for (const stream of this.#everywhere) stream.write(frame);
    };
    const stops = [
      hub.subscribe(sendEverywhere),
      fileProblems.subscribe((properties) => sendEverywhere({ payload: { type: 'file.unusable', properties } })),
      chatSaveProblem.subscribe((properties) => sendEverywhere({ payload: { type: 'sessions.unsaved', properties } })),
    ];
    this.#stopListening = () => stops.forEach((stop) => stop());
    this.#heartbeat = setInterval(() => this.#all.forEach((stream) => stream.write(': alive\n\n')), HEARTBEAT_MS);
    this.#heartbeat.unref();
  }

  /** Sends the events of all folders, each with its folder. */
  openEverywhere(response: ServerResponse): void {
    this.#everywhere.add(response);
    this.#open(response, inEnvelope, () => this.#everywhere.delete(response));
  }

  /** Sends the events of one folder, without an envelope. */
  openFolder(response: ServerResponse, directory: string): void {
    const stopListening = this.#hub.subscribe((event) => {
      if (event.directory === directory) response.write(frameOf(event.payload));
    });
    this.#open(response, (event) => event.payload, stopListening);
  }

  #open(response: ServerResponse, framed: Framed, onClose: () => void): void {
    response.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
    response.write(frameOf(framed(connected)));
    response.write(frameOf(framed({ payload: { type: 'sessions.unsaved', properties: chatSaveProblem.current() } })));
    for (const properties of fileProblems.all()) {
      response.write(frameOf(framed({ payload: { type: 'file.unusable', properties } })));
    }
    // The time begins anew whenever the reader takes something.
    response.setTimeout(BACKLOG_LIMIT_MS, () => {
      if (response.writableLength > BACKLOG_LIMIT_BYTES) response.destroy();
      else response.setTimeout(BACKLOG_LIMIT_MS);
    });
    this.#all.add(response);
    response.once('close', () => {
      this.#all.delete(response);
      onClose();
    });
  }

  /** Breaks off every stream, as a lost connection would. */
  cut(): void {
    for (const stream of this.#all) stream.destroy();
  }

  close(): void {
    clearInterval(this.#heartbeat);
    this.#stopListening();
    this.cut();
  }
}
