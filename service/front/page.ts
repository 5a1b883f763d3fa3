/*
 * Turns a snapshot of the service's state into one HTML string. `frontPage` lays out the sections
 * and leaves shelves, people and accidents to helpers that return `Markup`, which the outer
 * template nests without escaping it again, while plain titles and names are escaped as they go
 * in. Nothing is fetched or changed here: the caller gathers it all in a `Front` beforehand, and
 * the forms post to the routes that arrange and lift accidents.
 */
import type { Accident } from '../accidents';
import { formatBytes } from '../catalogue/wire';
import { pageOf } from '../pages/brand';
import { type Markup, markup } from '../pages/markup';
import { ACCIDENT_MENU } from './accident-menu';

/** A file, and where it can be opened. */
export interface ShownFile {
  readonly title: string;
  readonly address: string;
  /** Null until it is made. */
  readonly bytes: number | null;
}

export interface Shelf {
  readonly title: string;
  /**
   * Null leaves the image out: `picture && …` is then null, which `markup` writes as nothing.
   */
  readonly picture: string | null;
  readonly files: readonly ShownFile[];
}

export interface Person {
  readonly name: string;
  readonly playlists: readonly { readonly name: string; readonly slides: number }[];
  readonly files: number;
  readonly reports: number;
}

export interface Front {
  readonly made: number;
  readonly of: number;
  /**
   * What is being made at the moment; when empty, the page says "resting" instead.
   */
  readonly busyWith: readonly string[];
  readonly products: readonly Shelf[];
  readonly stock: readonly Shelf[];
  readonly people: readonly Person[];
  readonly diagnostics: readonly string[];
  readonly accidents: readonly Accident[];
}

/** Shows what is in the service, what it was given, and what goes wrong in it. */
export function frontPage({ made, of, busyWith, products, stock, people, diagnostics, accidents }: Front): string {
  // Decides the heading, the line under the bar and whether the page reloads itself. With 3 of 8
  // it says "3 of 8 files are ready" and reloads; with 8 of 8 the script is gone.
  const isReady = made === of;
  // A condition that fails gives `false`, which `markup` writes as nothing, so the diagnostics
  // section and the script vanish as a whole. The script looks once, five seconds after loading,
  // and reloads only if the body has the focus: somebody who is choosing an accident or typing an
  // address doesn't lose it.
  return pageOf(
    'Lumaret on this computer',
    'front',
    markup`
  <header>
    <img src="/brand/icon.svg" alt="">
    <div>
      <h1>Lumaret on this computer</h1>
      <p>Stands in for the online service, so that Lumaret Player can be tried without an account.</p>
    </div>
  </header>
  <main>
    <section>
      <h2>${isReady ? 'Everything is ready' : `${made} of ${of} files are ready`}</h2>
      <progress max="${of}" value="${made}"></progress>
      <p>${isReady ? 'Songs, films and music were made here, and are kept.' : `Now: ${busyWith.join(', ') || 'resting'}. What you ask for comes first.`}</p>
    </section>
    <section><h2>Store</h2><div class="shelves">${products.map(shelfOf)}</div></section>
    <section><h2>Stock and music</h2><div class="shelves">${stock.map(shelfOf)}</div></section>
    <section><h2>People</h2><div class="shelves">${people.map(personOf)}</div></section>
    ${diagnostics.length > 0 && markup`<section><h2>Diagnostics</h2><ul>${diagnostics.map((id) => markup`<li>${id}`)}</ul></section>`}
    <section><h2>Accidents</h2>${accidentsOf(accidents)}</section>
  </main>
  ${!isReady && markup`<script>setTimeout(() => document.activeElement === document.body && location.reload(), 5000)</script>`}`,
  );
}

/**
 * This constant stands below its user, so `frontPage` may be called only once the module has
 * loaded. A size is compared with null, not tested for truth, so a file of 0 bytes would show its
 * size and not "soon".
 */
const shelfOf = ({ title, picture, files }: Shelf): Markup => markup`
  <article>
    ${picture && markup`<img src="${picture}" alt="" loading="lazy">`}
    <h3>${title}</h3>
    <ul>${files.map(
      (file) => markup`<li>
        <a href="${file.address}">${file.title}</a> <small>${file.bytes === null ? 'soon' : formatBytes(file.bytes)}</small>`,
    )}</ul>
  </article>`;

const personOf = ({ name, playlists, files, reports }: Person): Markup => markup`
  <article>
    <h3>${name}</h3>
    <p>${playlists.length === 0 ? 'No playlists yet' : ''}</p>
    <ul>${playlists.map((playlist) => markup`<li>${playlist.name} <small>${playlist.slides} slides</small>`)}</ul>
    <p>${files} own files, ${reports} reports</p>
  </article>`;

/**
 * An option's value is its index in `ACCIDENT_MENU`, and `POST /accidents` looks it up in the same
 * array, so both sides must share one order. The second form appears only while something is
 * arranged.
 */
const accidentsOf = (accidents: readonly Accident[]): Markup => markup`
  <form method="post" action="/accidents">
    <select name="accident" aria-label="What happens">
      ${ACCIDENT_MENU.map(({ title }, at) => markup`<option value="${at}">${title}</option>`)}
    </select>
    <input name="at" placeholder="where it usually does" aria-label="At addresses that contain">
    <button class="main">Let it happen</button>
  </form>
  ${
    accidents.length > 0 &&
    markup`
    <ul>${accidents.map((accident) => markup`<li><code>${JSON.stringify(accident)}</code>`)}</ul>
    <form method="post" action="/accidents/lift"><button class="quiet">Let all go well again</button></form>`
  }`;
