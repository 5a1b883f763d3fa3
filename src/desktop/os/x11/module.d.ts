/** What this folder uses of the x11 package, which has no types of its own. */
declare module 'x11' {
  /** Called once; answering true marks a failure as taken care of. */
  type Answer<Value> = (error: Error | null | undefined, value: Value) => boolean;

  interface X11Client {
    /**
     * With `onlyIfExists` false the server makes the atom when the name is new.
     */
    InternAtom(onlyIfExists: boolean, name: string, answer: Answer<number>): void;
    /**
     * Type 0 accepts a property of any type. Offset and length count units of four bytes, so a
     * length of 1,000,000 reads up to 4,000,000 bytes.
     */
    GetProperty(
      remove: 0 | 1,
      window: number,
      name: number,
      type: number,
      offset: number,
      length: number,
      answer: Answer<{ data: Buffer }>,
    ): void;
    /**
     * Mode 0 replaces the value, and format 32 makes each number a 32-bit one. There is no answer
     * to wait for, so a failure reaches the 'error' listener.
     */
    ChangeProperty(
      mode: 0 | 1 | 2,
      window: number,
      name: number,
      type: number,
      format: 8 | 16 | 32,
      data: readonly number[],
    ): void;
    SendClientMessage(
      destination: number,
      window: number,
      type: number,
      format: 8 | 16 | 32,
      data: readonly number[],
    ): void;
    /**
     * An `eventMask` replaces the one this client had on the window before, so all wanted events
     * belong in one mask.
     */
    ChangeWindowAttributes(window: number, values: { eventMask?: number; backgroundPixel?: number }): void;
    GetWindowAttributes(window: number, answer: Answer<{ readonly mapState: number }>): void;
    AllocID(): number;
    /**
     * A 0 for depth, kind or visual takes over the parent's. The id comes from `AllocID`.
     */
    CreateWindow(
      window: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      borderWidth: number,
      depth: number,
      kind: number,
      visual: number,
      values: { readonly backgroundPixel: number },
    ): void;
    DestroyWindow(window: number): void;
    MapWindow(window: number): void;
    UnmapWindow(window: number): void;
    /**
     * With `propagate` 0, the event goes to the clients that selected any event of the mask on
     * `destination`.
     */
    SendEvent(
      destination: number,
      propagate: 0 | 1,
      eventMask: number,
      event: {
        readonly name: 'UnmapNotify';
        readonly event: number;
        readonly wid: number;
        readonly fromConfigure: boolean;
      },
    ): void;
    RaiseWindow(window: number): void;
    require(name: 'shape', answer: Answer<X11Shape>): void;
    require(name: 'randr', answer: Answer<X11Randr>): void;
    require(name: 'screen-saver', answer: Answer<X11ScreenSaver>): void;
    on(event: 'event', listener: (event: X11Event) => void): void;
    on(event: 'error', listener: (error: Error) => void): void;
    terminate(): void;
  }

  // One shape serves all events, so look at `name` first: it decides which of the other fields are
  // set.
  interface X11Event {
    readonly name?: string;
    readonly wid?: number;
    readonly parent?: number;
    readonly overrideRedirect?: boolean;
    readonly atom?: number;
    /** Of a window's new shape. */
    readonly kind?: number;
    readonly window?: number;
    readonly width?: number;
  }

  interface X11Shape {
    readonly Op: { readonly Set: number };
    readonly Kind: { readonly Bounding: number; readonly Input: number };
    /**
     * The empty tuple allows a single use: a region without any area, which hides the window or
     * lets the pointer through.
     */
    Rectangles(operation: number, kind: number, window: number, x: number, y: number, rectangles: readonly []): void;
    SelectInput(window: number, on: 0 | 1): void;
    /**
     * A bitmap of 0 removes the region, which gives the window its default, whole area again.
     */
    Mask(operation: number, kind: number, window: number, x: number, y: number, bitmap: number): void;
  }

  interface X11ScreenSaver {
    Suspend(on: boolean): void;
  }

  interface X11Randr {
    readonly NotifyMask: { readonly ScreenChange: number };
    SelectInput(window: number, mask: number): void;
    GetScreenResourcesCurrent(
      window: number,
      answer: Answer<{ readonly config_timestamp: number; readonly outputs: readonly number[] }>,
    ): void;
    /**
     * `time` is the `config_timestamp` of the resources that listed the output.
     */
    GetOutputInfo(output: number, time: number, answer: Answer<{ readonly crtc: number; readonly name: string }>): void;
    GetCrtcInfo(
      crtc: number,
      time: number,
      answer: Answer<{
        readonly x: number;
        readonly y: number;
        readonly width: number;
        readonly height: number;
        /**
         * A bit and not an angle: 2 stands for 90 degrees, 4 for 180 and 8 for 270.
         */
        readonly rotation: number;
      }>,
    ): void;
    /**
     * Length counts units of four bytes here too, so 64 reads up to 256 bytes.
     */
    GetOutputProperty(
      output: number,
      name: number,
      type: number,
      offset: number,
      length: number,
      remove: boolean,
      pending: boolean,
      answer: Answer<{ readonly data: Buffer }>,
    ): void;
    GetOutputPrimary(window: number, answer: Answer<number>): void;
  }

  function createClient(
    answer: (
      error: Error | null | undefined,
      display: { readonly client: X11Client; readonly screen: readonly [{ readonly root: number }] },
    ) => void,
  ): void;
}
