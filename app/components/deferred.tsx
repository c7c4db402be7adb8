import { type ComponentType, type ReactNode, useEffect, useState } from 'react'

interface Script<Props> {
  component: ComponentType<Props> | null
  load(): Promise<void>
}

interface Meanwhile {
  /** What is shown until the script has loaded. */
  meanwhile?: ReactNode
}

interface DeferredProps<Props> {
  script: Script<Props>
  props: Props & Meanwhile
}

function Deferred<Props extends object>({ script, props }: DeferredProps<Props>) {
  const [Shown, setShown] = useState(() => script.component)
  useEffect(() => {
    if (Shown) return
    let isWanted = true
    script.load().then(
      () => isWanted && setShown(() => script.component),
      (error) => {
        // The failure is thrown while React draws, so that it reaches whoever catches what a page throws.
        const fail = () => {
          throw error
        }
        if (isWanted) setShown(fail)
      },
    )
    return () => {
      isWanted = false
    }
  }, [Shown, script])
  return Shown ? <Shown {...props} /> : props.meanwhile
}

/**
 * A component whose script is loaded when it is first shown, or before. It appears as soon as the script is there:
 * what React itself loads lazily stays hidden for a third of a second, however fast it came.
 */
export function deferred<Props extends object = object>(load: () => Promise<ComponentType<Props>>) {
  const script: Script<Props> = {
    component: null,
    async load() {
      script.component ??= await load()
    },
  }
  return Object.assign((props: Props & Meanwhile) => <Deferred script={script} props={props} />, {
    load: script.load,
  })
}
