/** Scrolls a list by the least that shows all of the element; from its top where it is taller, or lies above. */
export function scrollWithin(list: Element, element: Element): void {
  const frame = list.getBoundingClientRect();
  const { top, bottom, height } = element.getBoundingClientRect();
  if (top < frame.top || height > frame.height) list.scrollTop += top - frame.top;
  else if (bottom > frame.bottom) list.scrollTop += bottom - frame.bottom;
}
