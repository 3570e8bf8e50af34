/** A value that a plugin contributes and may change, or take back by answering none. */
export interface ContributedSource<Value> {
  read(): Value | undefined;
  /** Calls the listener whenever `read` would answer differently; returns what ends it. */
  subscribe?(listener: () => void): () => void;
}
