import { paged, serve, type Module } from './serve'

/** Serves the category trees that the given modules declare under `categories`. */
export const categoriesOf = (modules: readonly Module[]) =>
  serve(
    {
      '/category/list': (body, context) => {
        const { query } = body
        return paged(
          body,
          modules.flatMap(
            ({ categories }) => (query && categories?.[query.categoryType]?.(query, context)) ?? [],
          ),
        )
      },
    },
    // Categories can be read without a sign-in: an invited doctor picks department and title before registering.
    { open: ['/category/list'] },
  )
