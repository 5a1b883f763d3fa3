/*
 * Shows the first choice of the picker as tiles, built from what the host accepts, the sources,
 * the stock and whether music can be had. The tracks are asked for on opening, and the music tile
 * may join once they arrive. Pressing a tile opens its page, except for a slideshow that needs no
 * page and is taken straight away.
 */
import { type ReactNode, useEffect, useMemo } from 'react';
import { useStore } from 'zustand';
import { Icon } from '../../../kit/controls/icon';
import { useShellApi } from '../../../window/shell-api';
import { Spell } from '../../../window/spelling/spelling';
import { landingTiles, type Tile } from '../facts/landing';
import { serviceMusicOf } from '../state/service-music';
import { usePicker, usePickerState } from './picker-context';
import { Nothing } from './picker-page';

/** What there is to choose from. */
export function Landing({ header }: { readonly header?: ReactNode }) {
  const { host, sources } = usePicker();
  const stock = usePickerState((state) => state.stock);
  // The same object that the music page gets, so tracks read here are already known there.
  const music = serviceMusicOf(useShellApi());
  // Picks out a boolean, so the tiles are drawn again when tracks first arrive and not at each
  // change to the list.
  const hasTracks = useStore(music.tracks, ({ tracks }) => tracks.length > 0);
  // An effect may return only a cleanup, so void drops the promise. Once tracks are known read()
  // returns without a request.
  useEffect(() => void music.read(), [music]);
  // Where music is asked for, its page says that there is none; a slide for it isn't offered then.
  const hasMusic = Boolean(host.takeMusic) && (hasTracks || !host.addsSlides);
  // The host's functions for music and slideshows reach landingTiles as plain yes or no: it
  // decides which tiles there are, not what taking does.
  const tiles = useMemo(
    () => landingTiles({ ...host, sources, stock, hasMusic, hasSlideshow: Boolean(host.takeSlideshow) }),
    [host, sources, stock, hasMusic],
  );
  return (
    <div className="qx-panel-body qx-scroll">
      {header}
      {tiles.length === 0 ? (
        <Nothing words="Nothing here is suitable for this" />
      ) : (
        <div className="qx-tiles">
          {tiles.map((tile) => (
            <TileButton key={`${tile.title} ${tile.icon}`} tile={tile} />
          ))}
        </div>
      )}
    </div>
  );
}

function TileButton({ tile: { icon, title, isNew = false, isWide = false, opens } }: { readonly tile: Tile }) {
  const picker = usePicker();
  const { takeSlideshow, addsSlides } = picker.host;
  // With addsSlides the slideshow tile opens the page that asks for a name. Without it the
  // slideshow is taken with null as its title, through picker.take and without leaving this page.
  function press() {
    // What is there already becomes a slideshow at once: it has its name.
    if (opens.kind === 'slideshow' && takeSlideshow && !addsSlides) void picker.take(() => takeSlideshow(null));
    else picker.open(opens);
  }
  return (
    <button type="button" className={`qx-tile ${isWide ? 'qx-tile-row qx-tile-wide' : ''}`.trimEnd()} onClick={press}>
      <Icon name={icon} />
      <span>
        <Spell>{title}</Spell>
      </span>
      {isNew && (
        <em>
          <Spell>NEW</Spell>
        </em>
      )}
    </button>
  );
}
