import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { followView } from '../near-view';

/**
 * A picture that is read once somebody may see it. The browser keeps each whole file for as long as an element names it: of
 * a parish's thousands of photos, those that have gone by are let go. What came over the line stays, since it may not come again.
 */
export function NearPicture({ src, ...rest }: Omit<ComponentProps<'img'>, 'ref'> & { readonly src: string }) {
  const element = useRef<HTMLImageElement>(null);
  const [isNear, setIsNear] = useState(false);
  const isOnDisk = src.startsWith('file:');
  useEffect(() => {
    if (!element.current) return;
    return followView(element.current, (isNow) => setIsNear((was) => isNow || (was && !isOnDisk)));
  }, [isOnDisk]);
  return <img alt="" decoding="async" draggable={false} {...rest} ref={element} src={isNear ? src : undefined} />;
}
