import type { PullToRefresh, PullToRefreshProps } from 'antd-mobile';
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';

type Props = PullToRefreshProps & { children: ReactNode };

/** It brings much script along, so it comes once the list stands. The list keeps all of its elements. */
export function LatePullToRefresh({ children, ...props }: Props) {
  const [Loaded, setLoaded] = useState<typeof PullToRefresh>();
  const [content] = useState(() => document.createElement('div'));
  const stands = !props.disabled;
  useEffect(() => {
    if (stands) import('./PullToRefresh.ts').then(({ PullToRefresh }) => setLoaded(() => PullToRefresh));
  }, [stands]);
  const place = <Place content={content} />;
  return (
    <>
      {Loaded ? <Loaded {...props}>{place}</Loaded> : place}
      {createPortal(children, content)}
    </>
  );
}

function Place({ content }: { content: HTMLElement }) {
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => place.current?.append(content), [content]);
  return <div ref={place} />;
}
