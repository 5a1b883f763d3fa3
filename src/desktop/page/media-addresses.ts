/**
 * The browser can't learn a scheme. So a page writes `file://…` and the application's own media addresses where it sets
 * a source, and the element is given the address under which this computer's server has them.
 */
export interface MediaAddresses {
  /** The server's address for a media address; any other comes back as it is. */
  toServer(address: string): string;
  toMedia(address: string): string;
}

export function createMediaAddresses(schemes: readonly string[], origin: string): MediaAddresses {
  const media = new RegExp(`^(file|${schemes.join('|') || 'file'})://([^#]*)(#.*)?$`, 'i');
  const prefix = `${origin}/~media/`;
  return {
    toServer(address) {
      const [, scheme, rest, fragment = ''] = media.exec(address) ?? [];
      if (scheme === undefined || rest === undefined) return address;
      return `${prefix}${scheme.toLowerCase()}/${encodeURIComponent(rest)}${fragment}`;
    },
    toMedia(address) {
      if (!address.startsWith(prefix)) return address;
      const [scheme, rest = ''] = address.slice(prefix.length).split('/');
      const [encoded = '', ...fragment] = rest.split('#');
      return [`${scheme}://${decodeURIComponent(encoded)}`, ...fragment].join('#');
    },
  };
}

/** Makes the places where scripts set a source take media addresses. */
export function acceptMediaAddresses({ toServer, toMedia }: MediaAddresses): void {
  for (const [prototype, name] of [
    [HTMLMediaElement.prototype, 'src'],
    [HTMLSourceElement.prototype, 'src'],
    [HTMLImageElement.prototype, 'src'],
    [HTMLVideoElement.prototype, 'poster'],
  ] as const) {
    const { get, set } = Object.getOwnPropertyDescriptor(prototype, name) ?? {};
    Object.defineProperty(prototype, name, {
      configurable: true,
      enumerable: true,
      // A script that compares what it set finds it again.
      get(this: Element) {
        return toMedia(String(get?.call(this)));
      },
      set(this: Element, address: unknown) {
        set?.call(this, toServer(String(address)));
      },
    });
  }

  const { setAttribute } = Element.prototype;
  // Only where there is a source: a page sets thousands of attributes, and no others go this way.
  for (const prototype of [HTMLMediaElement.prototype, HTMLSourceElement.prototype, HTMLImageElement.prototype]) {
    prototype.setAttribute = function (name, value) {
      const isSource = /^(src|poster)$/i.test(name);
      setAttribute.call(this, name, isSource ? toServer(String(value)) : value);
    };
  }

  // A custom property has no other way into an element's style.
  const { setProperty } = CSSStyleDeclaration.prototype;
  CSSStyleDeclaration.prototype.setProperty = function (name, value, priority) {
    // Whatever its type says, a page also sets numbers.
    const served = String(value ?? '').replace(/url\("([^"]+)"\)/g, (_, address) => `url("${toServer(address)}")`);
    setProperty.call(this, name, served, priority);
  };

  window.Audio = new Proxy(Audio, {
    construct: (target, [address], newTarget) =>
      Reflect.construct(target, address === undefined ? [] : [toServer(String(address))], newTarget),
  });

  const { fetch } = window;
  window.fetch = (input, init) => fetch(input instanceof Request ? input : toServer(String(input)), init);
}
