const states = new WeakMap<WebGL2RenderingContext, BoundState>();

/** Which program and vertex array a context holds. All who draw on it share this, so that none binds them twice. */
export class BoundState {
  #program: WebGLProgram | null | undefined;
  #vertexArray: WebGLVertexArrayObject | null | undefined;

  private constructor(readonly gl: WebGL2RenderingContext) {}

  static of(gl: WebGL2RenderingContext): BoundState {
    const state = states.get(gl) ?? new BoundState(gl);
    states.set(gl, state);
    return state;
  }

  useProgram(program: WebGLProgram | null): void {
    if (program === this.#program) return;
    this.gl.useProgram(program);
    this.#program = program;
  }
  bindVertexArray(vertexArray: WebGLVertexArrayObject | null): void {
    if (vertexArray === this.#vertexArray) return;
    this.gl.bindVertexArray(vertexArray);
    this.#vertexArray = vertexArray;
  }

  /** Everything, or a vertex array that is about to be deleted: a new one may get its place. */
  forget(vertexArray?: WebGLVertexArrayObject): void {
    if (vertexArray === undefined) this.#program = undefined;
    if (vertexArray === undefined || vertexArray === this.#vertexArray) this.#vertexArray = undefined;
  }
}
